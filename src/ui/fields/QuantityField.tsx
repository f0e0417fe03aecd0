import { useEffect, useRef, useState } from 'react'
import { Keyboard, StyleSheet, TextInput, View } from 'react-native'
import { noOutline, radius } from '../look/measures'
import { useSurface } from '../look/surface'
import { useTheme, useTones } from '../look/theme'
import { tabular, type } from '../look/type'
import { Icon, type IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { Touch } from '../parts/Touch'
import { useFieldScans } from '../scanning/useFieldScans'

interface QuantityFieldProps {
  /** Of what, for people who can't see the line it stands in: "Cantidad de Mica de vidrio". */
  label: string
  value: number
  /**
   * Hears each quantity at once, so that no button beside the field can come too early. `isNewNumber` is false where more keys
   * of one visit to the field only complete or correct the number that the first key has begun.
   */
  onChange: (value: number, isNewNumber: boolean) => void
  /** Below it there is nothing. With 0, the default, the line may go. */
  min?: number
  max?: number
  /** More than `max` was typed: that became `max`. */
  onExcess?: () => void
  /** In place of the bare number: "2 uds". It can't be typed then. */
  text?: string
}

/** Pieces, with a button for one less and one for one more. */
export function QuantityField(props: QuantityFieldProps) {
  const { label, value, onChange, min = 0, max = Infinity, onExcess, text } = props
  const { colors } = useTheme()
  const { primary } = useTones()
  const { paper } = useSurface()
  /** While somebody types, and what the quantity is by that. Changed elsewhere it is shown again. */
  const [typed, setTyped] = useState<{ text: string; value: number }>()
  const [isFocused, setFocused] = useState(false)
  const input = useRef<TextInput>(null)
  /** Whether a quantity was given since the field was entered. */
  const isBegun = useRef(false)
  const give = (quantity: number, isNewNumber = !isBegun.current) => {
    isBegun.current = true
    onChange(quantity, isNewNumber)
  }
  // Android closes the keyboard with its "back" and leaves the cursor in the field: who taps it later enters it anew.
  useEffect(() => {
    if (!isFocused) return
    const closing = Keyboard.addListener('keyboardDidHide', () => input.current?.blur())
    return () => closing.remove()
  }, [isFocused])
  const typing = typed?.value === value ? typed.text : undefined
  const shown = typing ?? String(value)
  const isAllowed = (quantity: number) => quantity >= min && quantity <= max

  const read = (text: string) => {
    if (!(min < 0 ? /^-?\d*$/ : /^\d*$/).test(text)) return
    const quantity = Number(text)
    if (quantity > max) {
      setTyped(undefined)
      give(max)
      return onExcess?.()
    }
    // Not 0 where the line goes with it: it would take the field along before the next digit is typed.
    const isComplete = (quantity !== 0 || (min < 0 && text !== '')) && isAllowed(quantity)
    setTyped({ text, value: isComplete ? quantity : value })
    if (isComplete) give(quantity)
  }
  // Only the keyboard for numbers of any kind has a minus.
  const keyboardType = min < 0 ? 'numeric' : 'number-pad'
  const scanned = useFieldScans({ value: shown, onChangeText: read, keyboardType })
  const enter = () => {
    setFocused(true)
    isBegun.current = false
  }
  const leave = () => {
    setFocused(false)
    setTyped(undefined)
    if (typing && Number(typing) === 0 && isAllowed(0)) give(0)
    isBegun.current = false
  }
  const step = (icon: IconName, label: string, quantity: number) => (
    <Touch
      aria-label={label}
      disabled={!isAllowed(quantity)}
      onPress={() => {
        setTyped(undefined)
        give(quantity, !isFocused || !isBegun.current)
      }}
      style={[styles.step, !isAllowed(quantity) && styles.disabled]}
    >
      <Icon name={icon} size={20} />
    </Touch>
  )
  return (
    <View
      role="group"
      aria-label={label}
      style={[
        styles.field,
        { backgroundColor: paper },
        isFocused && [styles.focused, { outlineColor: primary.ink }],
      ]}
    >
      {step('minus', 'Uno menos', value - 1)}
      {text ? (
        <Text variant="titleMedium" style={styles.text}>
          {text}
        </Text>
      ) : (
        <TextInput
          ref={input}
          aria-label={label}
          value={shown}
          {...scanned}
          onFocus={enter}
          onBlur={leave}
          selectTextOnFocus
          keyboardType={keyboardType}
          returnKeyType="done"
          style={[
            type.titleMedium,
            tabular,
            styles.number,
            noOutline,
            { color: colors.text, width: 14 + 10 * shown.length },
          ]}
        />
      )}
      {step('plus', 'Uno más', value + 1)}
    </View>
  )
}

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    height: 44,
    borderRadius: radius.field,
  },
  step: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  number: { minWidth: 32, height: 44, padding: 0, textAlign: 'center' },
  text: { minWidth: 32, textAlign: 'center' },
  focused: { outlineWidth: 2, outlineStyle: 'solid', outlineOffset: -2 },
  disabled: { opacity: 0.5 },
})
