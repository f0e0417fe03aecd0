import { type RefObject, useEffect, useInsertionEffect, useLayoutEffect, useRef, useState } from 'react'
import { Platform, type View } from 'react-native'

/** The element that got the focus when the last window closed. */
let last = { place: null as HTMLElement | null, closedAt: 0 }

/**
 * Gives the focus back, when a window closes, to the element that had it before. A window that has opened meanwhile keeps it.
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
      // A moment later, because React Native for the web also moves the focus, often to the wrong element.
      setTimeout(() => {
        stopFollowing.current()
        // That element is gone if it was in a sheet that has closed meanwhile: then the one that got the sheet's focus.
        const earlier = last.closedAt >= openedAt ? last.place : null
        // It is also gone if it was a button that asked for something: then its neighbour.
        const neighbour = beside?.isConnected ? beside.querySelector<HTMLElement>('[tabindex="0"]') : null
        const place = isPlace(before) ? before : (earlier ?? neighbour)
        // What had the focus at the end is gone with this window, unless it is in another one.
        const other = latest.current
        ;(isPlace(other) ? other : place)?.focus()
        last = { place, closedAt: Date.now() }
      })
    },
    [before, beside, openedAt],
  )
}

const isPlace = (element: HTMLElement | null) => !!element?.isConnected && element !== document.body

/**
 * Takes the focus from a window that slides away, and lets another one have it. Otherwise one more Enter would add or save
 * once more what has closed it. React Native for the web would take the focus back until the window is gone, and what is typed
 * or scanned meanwhile would be lost.
 */
export function useGivesFocusAway(isClosing: boolean, panel: RefObject<View | null>) {
  // Before the fields of a window that opens at the same moment take the focus.
  useInsertionEffect(() => {
    if (!isClosing || Platform.OS !== 'web') return
    const keep = (event: FocusEvent) => event.stopPropagation()
    window.addEventListener('focus', keep, true)
    return () => window.removeEventListener('focus', keep, true)
  }, [isClosing])
  useLayoutEffect(() => {
    if (!isClosing || Platform.OS !== 'web') return
    const focused = document.activeElement as HTMLElement
    // In browsers a `View` is an element.
    if ((panel.current as unknown as HTMLElement | null)?.contains(focused)) focused.blur()
  }, [isClosing, panel])
}
