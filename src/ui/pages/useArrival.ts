import { useEffect, useRef } from 'react'
import { AccessibilityInfo, Platform, type View } from 'react-native'
import { noOutline } from '../look/measures'

/**
 * For the head of a page that comes up in place of another. The button that was pressed is gone, and people who can't see
 * the page hear first what it says.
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
