import { type Ref, useState } from 'react'
import { Keyboard, Platform, StyleSheet, TextInput, type TextInputProps, View } from 'react-native'
import { noOutline, radius, space } from '../look/measures'
import { useSurface } from '../look/surface'
import { useTheme, useTones } from '../look/theme'
import { type } from '../look/type'
import { IconButton } from '../parts/buttons'
import { Icon } from '../parts/Icon'
import { useFieldScans } from '../scanning/useFieldScans'
import { submitInBrowser } from './TextField'

interface SearchFieldProps extends Omit<TextInputProps, 'onChangeText' | 'value'> {
  value: string
  onChangeText: (text: string) => void
  placeholder: string
  /** Shows a button that opens the barcode scanner. */
  onScan?: () => void
  /** Has the focus at once, but not on phones, whose keyboard would cover half of the list. */
  isReady?: boolean
  ref?: Ref<TextInput>
}

export function SearchField(props: SearchFieldProps) {
  const { value, onChangeText, placeholder, onScan, isReady, onFocus, onBlur, style, ...given } = props
  // Scanners end each code with Enter, and the field keeps the focus for the next one. On phones, where the keyboard covers the
  // hits, Enter closes it unless the screen gives its own `onSubmitEditing`. That takes the focus too.
  const input = { submitBehavior: 'submit' as const, onSubmitEditing: hideKeyboard, ...given }
  const [isFocused, setFocused] = useState(false)
  const { colors } = useTheme()
  const tones = useTones()
  const { paper } = useSurface()
  const typing = useFieldScans(
    { value, onChangeText, onSubmitEditing: input.onSubmitEditing },
    { isSearch: true },
  )
  return (
    <View
      style={[
        styles.field,
        { backgroundColor: paper },
        isFocused && [styles.focused, { outlineColor: tones.primary.ink }],
        style,
      ]}
    >
      <Icon name="magnify" size={22} color="textSecondary" />
      <TextInput
        aria-label={placeholder}
        autoCorrect={false}
        returnKeyType="search"
        autoFocus={isReady && Platform.OS === 'web'}
        {...input}
        {...submitInBrowser(input)}
        {...typing}
        value={value}
        onFocus={(event) => {
          setFocused(true)
          onFocus?.(event)
        }}
        onBlur={(event) => {
          setFocused(false)
          onBlur?.(event)
        }}
        placeholder={placeholder}
        placeholderTextColor={tones.textSecondary.ink}
        style={[type.bodyMedium, styles.input, noOutline, { color: colors.text }]}
      />
      {value !== '' && (
        <IconButton
          icon="close"
          label="Borrar búsqueda"
          color="textSecondary"
          onPress={() => onChangeText('')}
        />
      )}
      {onScan && <IconButton icon="barcode-scan" label="Escanear código" color="primary" onPress={onScan} />}
    </View>
  )
}

const hideKeyboard = Platform.OS === 'web' ? undefined : () => Keyboard.dismiss()

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 52,
    paddingLeft: space.m,
    borderRadius: radius.card,
  },
  focused: { outlineWidth: 2, outlineStyle: 'solid', outlineOffset: -2 },
  input: {
    flex: 1,
    alignSelf: 'stretch',
    minWidth: 0,
    paddingHorizontal: 6,
  },
})
