import { StyleSheet, View } from 'react-native'
import { space, Text } from '../../ui'
import { suggestedSubcategories, suggestedSubcategoriesMap } from './categorySuggestions'
import { NameChips, SelectAll } from './NameChips'
import { StepTitle } from './StepTitle'
import type { BienvenidaLogic } from './useBienvenidaLogic'

export function TiposArticuloStep({ logic }: { logic: BienvenidaLogic }) {
  return (
    <>
      <StepTitle
        title="Tipos de artículos"
        text={
          logic.isEditMode
            ? 'Selecciona los tipos de artículos para cada categoría.'
            : 'Selecciona los tipos de artículos que manejas.'
        }
      />
      <SelectAll
        suggested={suggestedSubcategories(logic.selectedCategories)}
        selected={logic.selectedSubcategories}
        counted="tipos de artículos seleccionados"
        onSelect={logic.selectSubcategories}
      />
      {[...suggestedSubcategoriesMap(logic.selectedCategories)].map(([category, names]) => (
        <View key={category} style={styles.category}>
          <Text variant="titleMedium" role="heading">
            {category}
          </Text>
          <NameChips
            names={names}
            selected={logic.selectedSubcategories}
            onToggle={logic.toggleSubcategory}
          />
        </View>
      ))}
    </>
  )
}

const styles = StyleSheet.create({ category: { gap: space.xs, paddingTop: space.xs } })
