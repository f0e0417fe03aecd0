import { useIsFocused } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { Platform, StyleSheet, TextInput } from 'react-native'
import { scanReceiver } from './scans'

/**
 * How often it looks, in ms, whether any field is active: phones don't tell when one stops being so. It acts when it has found
 * none twice, because a new field with `autoFocus` is named as the active one only a moment after Android has made it so.
 */
const LOOK = 200

/** The hidden field of the open page, and those of the windows over it. Only the last one may become active. */
const hiddenFields: object[] = []

/**
 * An invisible field for pages that wait for scans: on a phone it is active while no other field is, and hears the scanner.
 * Without it the first key of a scan makes Android choose a button, and the Enter at its end presses that. Browsers hear keys
 * wherever the keyboard is.
 */
export const ScanField = () => (Platform.OS === 'web' ? null : <PageField />)

/** The same for a sheet or dialog: while it is open, Android gives no keys to the page below. */
export const WindowScanField = () => (Platform.OS === 'web' ? null : <HiddenField isOpen isInWindow />)

const PageField = () => <HiddenField isOpen={useIsFocused()} />

function HiddenField({ isOpen, isInWindow = false }: { isOpen: boolean; isInWindow?: boolean }) {
  const field = useRef<TextInput>(null)
  /** The field that was active when the window opened. It lies below the window and hears nothing. */
  const [below] = useState(() => (isInWindow ? TextInput.State.currentlyFocusedInput() : null))
  const [text, setText] = useState('')
  /** The last code, which still stands before the next one if that comes before the field could be emptied. */
  const last = useRef('')
  useEffect(() => {
    if (!isOpen) return
    // A page may appear together with a window over it, whose field is there first.
    if (isInWindow) hiddenFields.push(field)
    else hiddenFields.unshift(field)
    // Taken once: the timer may go off once more after a test has thrown its modules away.
    const { State } = TextInput
    const isFieldActive = () => {
      const active = State.currentlyFocusedInput()
      // A field that was active when its page closed is named on: it is gone.
      return !!active?.isConnected && active !== below
    }
    let wasActive = true
    const timer = setInterval(() => {
      const isActive = isFieldActive() || hiddenFields.at(-1) !== field || !scanReceiver()
      if (!isActive && !wasActive) field.current?.focus()
      wasActive = isActive
    }, LOOK)
    return () => {
      clearInterval(timer)
      hiddenFields.splice(hiddenFields.indexOf(field), 1)
    }
  }, [isOpen, isInWindow, below])
  return (
    <TextInput
      ref={field}
      value={text}
      onChangeText={(text) => {
        if (text.length <= last.current.length) last.current = ''
        setText(text)
      }}
      // People can't type here, so no speed has to tell that it was a scanner: that would fail while the phone is busy.
      onSubmitEditing={({ nativeEvent: { text } }) => {
        const code = text.slice(last.current.length)
        last.current = text
        setText('')
        if (code) scanReceiver()?.(code)
      }}
      submitBehavior="submit"
      showSoftInputOnFocus={false}
      autoCapitalize="none"
      autoCorrect={false}
      autoComplete="off"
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
