import { type RefObject, useEffect } from 'react'
import { Platform, type TextInput } from 'react-native'

/**
 * In a browser, what is typed while no field has the keyboard goes into this one. Scanners that are held in the hand type
 * too, and then press Enter: after a press on "+" that would add one more of the wrong thing.
 */
export function useTypingGoesTo(field: RefObject<TextInput | null>) {
  useEffect(() => {
    if (Platform.OS !== 'web') return
    const take = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      // The space bar presses buttons.
      if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return
      if (document.activeElement?.matches('input:not([type=checkbox]), textarea')) return
      // React Native for the web makes it of this.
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
