import { NameChips, SelectAll } from './NameChips'
import { StepTitle } from './StepTitle'
import type { BienvenidaLogic } from './useBienvenidaLogic'

export function CategoriasStep({ logic }: { logic: BienvenidaLogic }) {
  return (
    <>
      <StepTitle
        title="Categorías de productos"
        text={
          logic.isEditMode
            ? 'Selecciona las categorías que deseas crear.'
            : 'Te sugerimos estas categorías basadas en tu tipo de negocio.'
        }
      />
      <SelectAll
        suggested={logic.suggestedCategories}
        selected={logic.selectedCategories}
        counted="categorías seleccionadas"
        onSelect={logic.selectCategories}
      />
      <NameChips
        names={logic.suggestedCategories}
        selected={logic.selectedCategories}
        onToggle={logic.toggleCategory}
      />
    </>
  )
}
