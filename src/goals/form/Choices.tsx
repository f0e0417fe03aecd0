import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { Chip, Filters, space, Text } from '../../ui'
import { FieldMessage } from '../../ui/fields/TextField'
import { noOutline } from '../../ui/look/measures'

interface ChoicesProps<Id extends string | number> {
  label: string
  hint?: string
  /** What is wrong with the choice. */
  error?: string
  options: readonly { id: Id; nombre: string }[]
  chosen: readonly (Id | null)[]
  onPress: (id: Id) => void
  ref?: Ref<View>
}

/** A few names to press, one or several of them. */
export const Choices = <Id extends string | number>(props: ChoicesProps<Id>) => {
  const { label, hint, error, options, chosen, onPress, ref } = props
  return (
    <View ref={ref} tabIndex={-1} role="group" aria-label={label} style={[styles.choices, noOutline]}>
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
      <FieldMessage error={error} />
    </View>
  )
}

const styles = StyleSheet.create({ choices: { gap: space.xs } })
