import type { GestureResponderEvent } from 'react-native'

/** How long after a window has closed a tap at the same place was still meant for it, in ms. */
const LATE = 300
/** The distance up to which two taps are at the same place, in points. */
const NEAR = 40

interface Tap {
  x: number
  y: number
  at: number
}

let latest: Tap | undefined
let closing: Tap | undefined

/**
 * To be called when a tap closes a window. The second tap of a double tap then doesn't press what lay below the window.
 */
export const closedByTap = () => {
  closing = latest
}

/** Whether a tap was meant for a window that has just closed. To be called for every tap. */
export function isLateTap(event?: GestureResponderEvent): boolean {
  const { pageX: x, pageY: y } = event?.nativeEvent ?? {}
  // A press by keyboard or screen reader has no coordinates.
  if (!x || !y) return false
  const tap = { x, y, at: Date.now() }
  if (closing && tap.at - closing.at < LATE && Math.hypot(x - closing.x, y - closing.y) < NEAR) return true
  latest = tap
  closing = undefined
  return false
}
