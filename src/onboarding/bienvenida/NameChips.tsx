import { StyleSheet, View } from 'react-native'
import { Chip, Choice, space } from '../../ui'

interface NamesProps {
  selected: readonly string[]
}

interface SelectAllProps extends NamesProps {
  suggested: readonly string[]
  /** What the names are: "categorías seleccionadas". */
  counted: string
  onSelect: (names: readonly string[]) => void
}

export function SelectAll({ selected, suggested, counted, onSelect }: SelectAllProps) {
  const isAll = selected.length === suggested.length
  return (
    <Choice
      multiple
      label="Seleccionar todo"
      hint={`${selected.length} de ${suggested.length} ${counted}`}
      chosen={isAll}
      onPress={() => onSelect(isAll ? [] : suggested)}
    />
  )
}

interface NameChipsProps extends NamesProps {
  names: readonly string[]
  onToggle: (name: string) => void
}

export function NameChips({ names, selected, onToggle }: NameChipsProps) {
  return (
    <View style={styles.chips}>
      {names.map((name) => {
        const isSelected = selected.includes(name)
        return (
          <Chip
            key={name}
            label={name}
            icon={isSelected ? 'checkbox-marked' : 'checkbox-blank-outline'}
            selected={isSelected}
            onPress={() => onToggle(name)}
          />
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
})
