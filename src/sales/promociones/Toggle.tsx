import { StyleSheet, View } from 'react-native'
import { SwitchRow, space } from '../../ui'

interface ToggleProps {
  label: string
  value: boolean
  /** Without it the switch is disabled. */
  onChange?: (value: boolean) => void
}

/** A `SwitchRow` between the fields of a padded card. */
export const Toggle = ({ label, value, onChange }: ToggleProps) => (
  <View style={styles.toggle}>
    <SwitchRow
      label={label}
      value={value}
      onValueChange={(value) => onChange?.(value)}
      disabled={!onChange}
    />
  </View>
)

// `SwitchRow` has margins of its own.
const styles = StyleSheet.create({ toggle: { marginHorizontal: -space.l } })
