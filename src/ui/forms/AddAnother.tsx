import { StyleSheet } from 'react-native'
import { radius, space } from '../look/measures'
import { useTones } from '../look/theme'
import { bold } from '../look/type'
import { Icon } from '../parts/Icon'
import { Text } from '../parts/Text'
import { Touch } from '../parts/Touch'

/** A button below a list in a form, which adds one more line. */
export function AddAnother({ label, onPress }: { label: string; onPress: () => void }) {
  const { primary } = useTones()
  return (
    <Touch onPress={onPress} style={[styles.button, { borderColor: primary.ink }]}>
      <Icon name="plus" size={20} color="primary" />
      <Text variant="labelMedium" color="primary" style={[bold, styles.label]}>
        {label}
      </Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    minHeight: 48,
    paddingHorizontal: space.l,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: radius.field,
  },
  label: { flexShrink: 1, textAlign: 'center' },
})
