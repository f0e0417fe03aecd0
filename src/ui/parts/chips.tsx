import { StyleSheet, View } from 'react-native'
import { radius, space } from '../look/measures'
import type { ColorName } from '../look/palette'
import { useSurface } from '../look/surface'
import { useTones } from '../look/theme'
import { bold } from '../look/type'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'
import { Touch } from './Touch'

interface ChipProps {
  label: string
  icon?: IconName
  /** Whether it is chosen. Left out for one that only does something. */
  selected?: boolean
  onPress: () => void
  disabled?: boolean
}

/** A filter: 36 points high in a target of 44. */
export function Chip({ label, icon, selected, onPress, disabled }: ChipProps) {
  const { primary } = useTones()
  const { paper } = useSurface()
  return (
    <Touch aria-pressed={selected} onPress={onPress} disabled={disabled} style={styles.target}>
      <View
        style={[
          styles.chip,
          {
            backgroundColor: selected ? primary.fill : paper,
            borderColor: selected ? primary.ink : 'transparent',
          },
          disabled && styles.disabled,
        ]}
      >
        {icon && <Icon name={icon} size={18} color={selected ? 'primary' : 'textSecondary'} />}
        <Text variant="labelMedium" color={selected ? 'primary' : 'text'} numberOfLines={1}>
          {label}
        </Text>
      </View>
    </Touch>
  )
}

interface BadgeProps {
  label: string
  icon?: IconName
  color?: ColorName
  /** The one result of a card or page. */
  large?: boolean
}

/** A state, in a word and a colour. */
export function Badge({ label, icon, color = 'textSecondary', large }: BadgeProps) {
  const tones = useTones()
  return (
    <View style={[styles.badge, large && styles.large, { backgroundColor: tones[color].fill }]}>
      {icon && <Icon name={icon} size={large ? 18 : 14} color={color} />}
      <Text
        variant={large ? 'labelMedium' : 'labelSmall'}
        color={color}
        numberOfLines={1}
        style={[styles.word, large && bold]}
      >
        {label}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  target: { minHeight: 44, justifyContent: 'center' },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 36,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: radius.round,
  },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    maxWidth: '100%',
    gap: space.xs,
    height: 24,
    paddingHorizontal: space.s,
    borderRadius: radius.round,
  },
  word: { flexShrink: 1 },
  large: { height: 32, paddingHorizontal: space.m },
  disabled: { opacity: 0.5 },
})
