import type { RefObject } from 'react'
import { Platform, type View } from 'react-native'

/** The address of a PNG picture of what the view shows; null when there is no view or it failed. */
export async function captureComponent(ref: RefObject<View | null>): Promise<string | null> {
  if (!ref.current) return null
  try {
    // Loaded only now: the library is large in browsers, and seldom needed.
    const { captureRef } = await import('react-native-view-shot')
    const result = Platform.OS === 'web' ? 'data-uri' : 'tmpfile'
    return await captureRef(ref, { format: 'png', quality: 1, result })
  } catch (error) {
    console.error('[captureComponent]', error)
    return null
  }
}
