import { type RefObject, useEffect, useInsertionEffect, useLayoutEffect, useRef, useState } from 'react'
import { Platform, type View } from 'react-native'

/** The element that got the focus when the last window closed. */
let last = { place: null as HTMLElement | null, closedAt: 0 }

/**
 * Gives the focus back, when a window closes, to the element that had it before. A window that has opened meanwhile keeps it.
 * Call it where the `Modal` is drawn, not inside: React Native for the web moves the focus, too, and this has to begin first.
 */
export function useFocusReturn() {
  const [{ before, beside, openedAt }] = useState(() => {
    const before = Platform.OS === 'web' ? (document.activeElement as HTMLElement) : null
    const beside = before?.matches('body') ? null : before?.parentElement
    return { before, beside, openedAt: Date.now() }
  })
  const latest = useRef<HTMLElement>(null)
  const stopFollowing = useRef(() => {})
  useLayoutEffect(
    () => () => {
      if (!before) return
      latest.current = document.activeElement as HTMLElement
      // The user may press a field before the focus is given back: then he has chosen himself where it goes.
      let isPressed = false
      const notePress = () => {
        isPressed = true
      }
      const noteFocus = ({ target }: FocusEvent) => {
        if (isPressed) latest.current = target as HTMLElement
        isPressed = false
      }
      window.addEventListener('pointerdown', notePress, true)
      window.addEventListener('focusin', noteFocus, true)
      stopFollowing.current = () => {
        window.removeEventListener('pointerdown', notePress, true)
        window.removeEventListener('focusin', noteFocus, true)
      }
    },
    [before],
  )
  useEffect(
    () => () => {
      if (!before) return
      stopFollowing.current()
      // What had the focus at the end is gone with this window, unless it is in another one.
      const other = isPlace(latest.current) ? latest.current : null
      // A field there must not notice that it loses the focus for an instant: it would select its text when it has it again, and
      // the next character would take the place of the first ones.
      const stopHiding = other && hideEvents('focus', 'blur', 'focusin', 'focusout')
      // React Native for the web moves the focus once this function has returned, often to the wrong element. No key may be
      // pressed before that is put right, so no timer can do it.
      queueMicrotask(() => {
        // That element is gone if it was in a sheet that has closed meanwhile: then the one that got the sheet's focus.
        const earlier = last.closedAt >= openedAt ? last.place : null
        // It is also gone if it was a button that asked for something: then its neighbour.
        const neighbour = beside?.isConnected ? beside.querySelector<HTMLElement>('[tabindex="0"]') : null
        const place = isPlace(before) ? before : (earlier ?? neighbour)
        ;(other ?? place)?.focus()
        stopHiding?.()
        last = { place, closedAt: Date.now() }
      })
    },
    [before, beside, openedAt],
  )
}

const isPlace = (element: HTMLElement | null) => !!element?.isConnected && element !== document.body

/** Keeps events from all that listens for them, until the returned function is called. */
function hideEvents(...types: string[]) {
  const hiding = new AbortController()
  const options = { capture: true, signal: hiding.signal }
  for (const type of types) window.addEventListener(type, (event) => event.stopPropagation(), options)
  return () => hiding.abort()
}

/**
 * Takes the focus from a window that slides away, and lets another one have it. Otherwise one more Enter would add or save
 * once more what has closed it. React Native for the web would take the focus back until the window is gone, and what is typed
 * or scanned meanwhile would be lost.
 */
export function useGivesFocusAway(isClosing: boolean, panel: RefObject<View | null>) {
  // Before the fields of a window that opens at the same moment take the focus.
  useInsertionEffect(() => {
    if (!isClosing || Platform.OS !== 'web') return
    return hideEvents('focus')
  }, [isClosing])
  useLayoutEffect(() => {
    if (!isClosing || Platform.OS !== 'web') return
    const focused = document.activeElement as HTMLElement
    // In browsers a `View` is an element.
    if ((panel.current as unknown as HTMLElement | null)?.contains(focused)) focused.blur()
  }, [isClosing, panel])
}
