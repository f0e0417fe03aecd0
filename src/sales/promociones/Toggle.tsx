import { StyleSheet, View } from 'react-native'
import { SwitchRow, space } from '../../ui'

interface ToggleProps {
  label: string
  value: boolean
  /** Missing on what can't be chosen yet. */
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

// The row brings its own margin.
const styles = StyleSheet.create({ toggle: { marginHorizontal: -space.l } })
