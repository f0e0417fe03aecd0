import { Children, type ReactNode, useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { radius, space } from '../look/measures'
import { SurfaceContext, useSurface } from '../look/surface'
import { useTones } from '../look/theme'
import { Link } from '../parts/buttons'
import { Circle } from '../parts/Circle'
import { Icon, type IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { spokenOption, Touch } from '../parts/Touch'

interface ChoiceProps {
  label: string
  hint?: string
  icon?: IconName
  chosen: boolean
  onPress: () => void
  disabled?: boolean
  /** Several options can be chosen together: shows a tick box instead of a radio button. */
  multiple?: boolean
  /** A link in place of the mark that names what is needed before the option can be chosen: "Requiere Cliente". */
  missing?: { label: string; onPress: () => void }
  /** Fields that belong to the option; they show only while it is chosen. */
  children?: ReactNode
}

/** One of several options that stand below each other. */
export function Choice({
  label,
  hint,
  icon,
  chosen,
  onPress,
  disabled,
  multiple,
  missing,
  children,
}: ChoiceProps) {
  const tones = useTones()
  const { isCard, paper } = useSurface()
  const hintId = useId()
  const mark = multiple
    ? (['checkbox-marked', 'checkbox-blank-outline'] as const)
    : (['radiobox-marked', 'radiobox-blank'] as const)
  return (
    <View
      style={[
        styles.choice,
        { backgroundColor: paper, borderColor: chosen ? tones.primary.ink : 'transparent' },
        disabled && styles.disabled,
      ]}
    >
      <View style={styles.head}>
        <Touch
          role={multiple ? 'checkbox' : 'radio'}
          aria-checked={chosen}
          {...spokenOption(label, hint, hintId)}
          onPress={onPress}
          disabled={disabled}
          style={styles.option}
        >
          {icon && <Circle icon={icon} color={chosen ? 'primary' : 'textSecondary'} />}
          <View style={styles.words}>
            <Text variant="titleMedium">{label}</Text>
            {hint && (
              <Text id={hintId} variant="bodySmall" color="textSecondary">
                {hint}
              </Text>
            )}
          </View>
          {!missing && <Icon name={mark[chosen ? 0 : 1]} color={chosen ? 'primary' : 'textSecondary'} />}
        </Touch>
        {missing && <Link {...missing} color="danger" />}
      </View>
      {chosen && Children.toArray(children).length > 0 && (
        <SurfaceContext.Provider value={isCard ? 'background' : 'card'}>
          <View style={styles.fields}>{children}</View>
        </SurfaceContext.Provider>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  choice: { borderRadius: radius.card, borderWidth: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m, paddingRight: 14 },
  option: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 60,
    paddingLeft: 14,
    paddingVertical: space.s,
  },
  words: { flex: 1 },
  fields: { gap: space.m, paddingHorizontal: 14, paddingBottom: 14 },
  disabled: { opacity: 0.5 },
})
