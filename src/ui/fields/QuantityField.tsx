import { useEffect, useRef, useState } from 'react'
import { Keyboard, StyleSheet, TextInput, View } from 'react-native'
import { ONLY_WHOLE_PIECES, parseAmount } from '../../lib/amounts'
import { noOutline, radius, space } from '../look/measures'
import { useSurface } from '../look/surface'
import { useTheme, useTones } from '../look/theme'
import { tabular, type } from '../look/type'
import { Icon, type IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { Touch } from '../parts/Touch'
import { useFieldScans } from '../scanning/useFieldScans'
import { selectInBrowser } from './TextField'

/**
 * How a quantity has come about: a `new` number was begun, or `more` keys of one visit to the field complete or correct it. Or it
 * was erased, and the quantity from before is `back`.
 */
export type QuantityEntry = 'new' | 'more' | 'back'

interface QuantityFieldProps {
  /** Of what, for people who can't see the line it stands in: "Cantidad de Mica de vidrio". */
  label: string
  value: number
  /** Called with each quantity while it is typed, so that a button beside the field never saves an older one. */
  onChange: (value: number, entry: QuantityEntry) => void
  /** The least quantity. With 0, the default, the line may be removed by it. */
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
  /** The text while somebody types, the quantity that it stands for, and the one from before the field was entered. */
  const [edit, setEdit] = useState<{ text: string; value: number; before: number }>()
  /** The quantity that was given back in place of a part of a piece. */
  const [givenBack, setGivenBack] = useState<number>()
  const [isFocused, setFocused] = useState(false)
  const input = useRef<TextInput>(null)
  /** Whether a quantity was given since the field was entered. */
  const isBegun = useRef(false)
  const give = (quantity: number, isNew = !isBegun.current) => {
    isBegun.current = true
    onChange(quantity, isNew ? 'new' : 'more')
  }
  // Android closes the keyboard with its "back" and leaves the cursor in the field: who taps it later enters it anew.
  useEffect(() => {
    if (!isFocused) return
    const closing = Keyboard.addListener('keyboardDidHide', () => input.current?.blur())
    return () => closing.remove()
  }, [isFocused])
  // A quantity that was changed elsewhere takes the place of the typing.
  const typing = edit?.value === value ? edit : undefined
  const shown = typing?.text ?? String(value)
  const isAllowed = (quantity: number) => quantity >= min && quantity <= max

  const read = (text: string) => {
    const before = typing?.before ?? value
    const quantity = parseAmount(text) ?? Number.NaN
    const isWhole = Number.isInteger(quantity)
    setGivenBack(/\d/.test(text) && !isWhole ? before : undefined)
    if (isWhole && quantity > max) {
      setEdit(undefined)
      give(max)
      return onExcess?.()
    }
    // Not 0 where the line goes with it: it would take the field along before the next digit is typed.
    const isComplete = isWhole && (quantity !== 0 || min < 0) && isAllowed(quantity)
    setEdit({ text, value: isComplete ? quantity : before, before })
    if (isComplete) give(quantity)
    else if (before !== value) {
      isBegun.current = false
      onChange(before, 'back')
    }
  }
  // Not the one for whole numbers: it has no point, and makes 5 of 0.5. Only the keyboard for numbers of any kind has a
  // minus.
  const keyboardType = min < 0 ? 'numeric' : 'decimal-pad'
  const scanned = useFieldScans({ value: shown, onChangeText: read, keyboardType })
  const enter = () => {
    setFocused(true)
    isBegun.current = false
  }
  const leave = () => {
    setFocused(false)
    setEdit(undefined)
    if (typing && /^0+$/.test(typing.text) && isAllowed(0)) give(0)
    isBegun.current = false
  }
  const focused = { selectTextOnFocus: true, onFocus: enter }
  const step = (icon: IconName, label: string, quantity: number) => (
    <Touch
      aria-label={label}
      disabled={!isAllowed(quantity)}
      onPress={() => {
        setEdit(undefined)
        setGivenBack(undefined)
        give(quantity, !isFocused || !isBegun.current)
      }}
      style={[styles.step, !isAllowed(quantity) && styles.disabled]}
    >
      <Icon name={icon} size={20} />
    </Touch>
  )
  const pieces = (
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
          {...focused}
          {...selectInBrowser(focused)}
          onBlur={leave}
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
  return (
    <View style={styles.whole}>
      {pieces}
      {givenBack === value && (
        <Text variant="bodySmall" color="danger" role="alert">
          {ONLY_WHOLE_PIECES}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  whole: { alignSelf: 'flex-start', gap: space.xs },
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
