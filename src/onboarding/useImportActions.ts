import type { IconName } from '../ui'
import { useExcelImporter } from './useExcelImporter'

interface WayOn {
  label: string
  icon: IconName
}

/** The buttons that answer what the importer asks: for `FootActions`. Nothing while it asks nothing. */
export function useImportActions(names: WayOn) {
  const importer = useExcelImporter()
  const ways: Partial<Record<typeof importer.phase, WayOn & { onPress: () => Promise<void> }>> = {
    mapping: { label: 'Continuar', icon: 'arrow-right', onPress: importer.confirmMapping },
    normalizing: { ...names, onPress: importer.confirmNormalization },
    duplicates: { label: 'Continuar', icon: 'arrow-right', onPress: importer.confirmDuplicates },
    variants_suggestion: { label: 'Confirmar e Importar', icon: 'play', onPress: importer.confirmVariants },
  }
  const main = importer.isAnalyzing ? undefined : ways[importer.phase]
  return main && { main, second: { label: 'Cancelar', onPress: importer.reset } }
}
