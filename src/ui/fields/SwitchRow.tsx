import { useId } from 'react'
import { Platform, StyleSheet, Switch, View } from 'react-native'
import { space } from '../look/measures'
import type { ColorName } from '../look/palette'
import { useTheme, useTones } from '../look/theme'
import { Circle } from '../parts/Circle'
import type { IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { spokenOption, Touch } from '../parts/Touch'

interface SwitchRowProps {
  label: string
  hint?: string
  icon?: IconName
  color?: ColorName
  value: boolean
  onValueChange: (value: boolean) => void
  disabled?: boolean
}

/** A labelled switch. A press anywhere on the row turns it. */
export function SwitchRow({ label, hint, icon, color, value, onValueChange, disabled }: SwitchRowProps) {
  const { colors } = useTheme()
  const { primary } = useTones()
  const hintId = useId()
  const track = { false: colors.border, true: primary.solid }
  return (
    <Touch
      role="switch"
      aria-checked={value}
      {...spokenOption(label, hint, hintId)}
      onPress={() => onValueChange(!value)}
      disabled={disabled}
      style={[styles.row, disabled && styles.disabled]}
    >
      {icon && <Circle icon={icon} color={color} />}
      <View style={styles.words}>
        <Text variant="titleSmall">{label}</Text>
        {hint && (
          <Text id={hintId} variant="bodySmall" color="textSecondary">
            {hint}
          </Text>
        )}
      </View>
      <View pointerEvents="none" aria-hidden importantForAccessibility="no-hide-descendants">
        <Switch
          value={value}
          trackColor={track}
          thumbColor={colors.white}
          // Only for browsers, where the thumb would be green otherwise. React Native's types don't know it.
          {...{ activeThumbColor: colors.white }}
          // The row itself takes the focus: with the Tab key people would reach the switch a second time.
          disabled={Platform.OS === 'web'}
        />
      </View>
    </Touch>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 64,
    paddingHorizontal: space.l,
    paddingVertical: 11,
  },
  words: { flex: 1 },
  disabled: { opacity: 0.5 },
})
