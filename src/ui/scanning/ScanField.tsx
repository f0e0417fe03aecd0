import { useIsFocused } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { Platform, StyleSheet, TextInput } from 'react-native'
import { useFieldScans } from './useFieldScans'

/** How often it looks, in ms, whether any field is active: phones don't tell when one stops being so. */
const LOOK = 250

/**
 * An invisible field for pages that wait for scans: on a phone it is active while no other field is, and hears the scanner.
 * Without it the first key of a scan makes Android choose a button, and the Enter at its end presses that. Browsers hear keys
 * wherever the keyboard is.
 */
export const ScanField = () => (Platform.OS === 'web' ? null : <HiddenField />)

/** A field that was active when its page closed is named on: it is gone. */
const isFieldActive = () => !!TextInput.State.currentlyFocusedInput()?.isConnected

function HiddenField() {
  const isFocused = useIsFocused()
  const field = useRef<TextInput>(null)
  const [text, setText] = useState('')
  const typing = useFieldScans({ value: text, onChangeText: setText }, { isSearch: true })
  useEffect(() => {
    if (!isFocused) return
    const look = () => {
      if (!isFieldActive()) field.current?.focus()
    }
    look()
    const timer = setInterval(look, LOOK)
    return () => clearInterval(timer)
  }, [isFocused])
  return (
    <TextInput
      {...typing}
      ref={field}
      value={text}
      onSubmitEditing={(event) => {
        typing.onSubmitEditing?.(event)
        setText('')
      }}
      submitBehavior="submit"
      showSoftInputOnFocus={false}
      autoCapitalize="none"
      autoCorrect={false}
      caretHidden
      aria-hidden
      importantForAccessibility="no"
      style={styles.hidden}
    />
  )
}

const styles = StyleSheet.create({
  // Android gives the keyboard to nothing that has no size.
  hidden: { position: 'absolute', top: 0, left: 0, width: 1, height: 1, padding: 0, opacity: 0 },
})
