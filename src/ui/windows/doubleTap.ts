import type { GestureResponderEvent } from 'react-native'

/** So many ms after a window has closed, a tap at the same place was meant for it. */
const LATE = 300
/** So far, in points, the second tap of a double tap is from the first. */
const NEAR = 40

interface Tap {
  x: number
  y: number
  at: number
}

let latest: Tap | undefined
let closing: Tap | undefined

/** A tap has closed a window: the second one of a double tap must not press what lay under it. */
export const closedByTap = () => {
  closing = latest
}

/** Hears of each tap, and gives whether it came too late for a window that has closed. */
export function isLateTap(event?: GestureResponderEvent): boolean {
  const { pageX: x, pageY: y } = event?.nativeEvent ?? {}
  // The keyboard and screen readers press no place.
  if (!x || !y) return false
  const tap = { x, y, at: Date.now() }
  if (closing && tap.at - closing.at < LATE && Math.hypot(x - closing.x, y - closing.y) < NEAR) return true
  latest = tap
  closing = undefined
  return false
}
