import { useEffect, useRef } from 'react'
import { AccessibilityInfo, Platform, type View } from 'react-native'
import { noOutline } from '../look/measures'

/**
 * For the heading of a page that replaces another one: moves the focus to it. The pressed button is gone then, and
 * screen readers begin with the heading.
 */
export function useArrival() {
  const ref = useRef<View>(null)
  useEffect(() => {
    if (!ref.current) return
    if (Platform.OS === 'web') ref.current.focus()
    else AccessibilityInfo.sendAccessibilityEvent(ref.current, 'focus')
  }, [])
  return { ref, tabIndex: -1, accessible: Platform.OS !== 'web', style: noOutline } as const
}
