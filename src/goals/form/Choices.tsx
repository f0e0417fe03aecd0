import { StyleSheet, View } from 'react-native'
import { Chip, Filters, space, Text } from '../../ui'

interface ChoicesProps<Id extends string | number> {
  label: string
  hint?: string
  options: readonly { id: Id; nombre: string }[]
  chosen: readonly (Id | null)[]
  onPress: (id: Id) => void
}

/** A few names to press, one or several of them. */
export const Choices = <Id extends string | number>(props: ChoicesProps<Id>) => {
  const { label, hint, options, chosen, onPress } = props
  return (
    <View role="group" aria-label={label} style={styles.choices}>
      <Text variant="labelMedium">{label}</Text>
      {hint && (
        <Text variant="bodySmall" color="textSecondary">
          {hint}
        </Text>
      )}
      <Filters>
        {options.map(({ id, nombre }) => (
          <Chip key={id} label={nombre} selected={chosen.includes(id)} onPress={() => onPress(id)} />
        ))}
      </Filters>
    </View>
  )
}

const styles = StyleSheet.create({ choices: { gap: space.xs } })
