import type { Ref } from 'react'
import { StyleSheet, type View } from 'react-native'
import { radius, space } from '../look/measures'
import { useSurface } from '../look/surface'
import { useTheme, useTones } from '../look/theme'
import { Icon, type IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { Touch } from '../parts/Touch'

interface FieldBoxProps {
  label: string
  icon?: IconName
  /** The chosen value in words. */
  text?: string
  placeholder: string
  isOpen: boolean
  onPress: () => void
  hasError: boolean
  /** From `useSpokenState`. */
  spoken: object
  disabled?: boolean
  ref?: Ref<View>
}

/** Looks like a `TextField`, and opens something to choose from. */
export function FieldBox(props: FieldBoxProps) {
  const { label, icon, text, placeholder, isOpen, onPress, hasError, spoken, disabled, ref } = props
  const { colors } = useTheme()
  const tones = useTones()
  const { isCard, paper } = useSurface()
  const outline = hasError
    ? { borderWidth: 2, borderColor: tones.danger.ink }
    : { borderWidth: 1, borderColor: isCard ? colors.border : 'transparent' }
  return (
    <Touch
      ref={ref}
      role="combobox"
      aria-label={`${label}: ${text ?? placeholder}`}
      aria-expanded={isOpen}
      {...spoken}
      onPress={onPress}
      disabled={disabled}
      style={[styles.box, outline, { backgroundColor: paper }, disabled && styles.disabled]}
    >
      {icon && <Icon name={icon} color="textSecondary" />}
      <Text numberOfLines={1} color={text === undefined ? 'textSecondary' : 'text'} style={styles.text}>
        {text ?? placeholder}
      </Text>
      <Icon name="chevron-down" color="textSecondary" />
    </Touch>
  )
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    height: 52,
    paddingHorizontal: 15,
    borderRadius: radius.field,
  },
  text: { flex: 1 },
  disabled: { opacity: 0.5 },
})
