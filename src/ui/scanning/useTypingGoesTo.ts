import { type RefObject, useEffect } from 'react'
import { Platform, type TextInput } from 'react-native'

/**
 * In a browser, moves the focus to this field when somebody types while no field has it. That is for hand-held
 * scanners, too: their Enter key would press the button that was used last, like the "+" of another product.
 */
export function useTypingGoesTo(field: RefObject<TextInput | null>) {
  useEffect(() => {
    if (Platform.OS !== 'web') return
    const take = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      // The space bar presses buttons.
      if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return
      if (document.activeElement?.matches('input:not([type=checkbox]), textarea')) return
      // In browsers a `TextInput` is an input element.
      const input = field.current as unknown as HTMLInputElement | null
      // Another page or a window may lie over it.
      const window = [...document.querySelectorAll('[aria-modal=true]')].at(-1)
      if (!input?.checkVisibility() || (window && !window.contains(input))) return
      input.focus()
      input.select()
    }
    document.addEventListener('keydown', take, true)
    return () => document.removeEventListener('keydown', take, true)
  }, [field])
}
