import { useLayoutEffect } from 'react'
import type { GestureResponderEvent } from 'react-native'

// A double tap on a button that brings another view must not press what takes the button's place: "Cobrar" stands where
// "Confirmar Pago" appears.

/** Milliseconds after another view has appeared, in which a tap was still meant for the view before. */
const LATE = 300
/** Points that the second tap of a double tap is away from the first, at most. */
const NEAR = 40

interface Tap {
  x: number
  y: number
}

let latest: Tap | undefined
/** Where the last tap was when the view changed, and when that was. */
let change: (Tap & { at: number }) | undefined

/** Call it when another view takes the place of the one that was tapped. New pages and windows do so by `useNewView`. */
export function viewHasChanged() {
  change = latest && { x: latest.x, y: latest.y, at: Date.now() }
}

/** Keeps a view from the second tap of a double tap whose first one has brought it. Another title is another view. */
export function useNewView(title: string | undefined) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the steps of a wizard differ by their titles
  useLayoutEffect(viewHasChanged, [title])
}

/** Takes note of each tap, and gives whether it was meant for a view that isn't there any more. */
export function isLateTap(event?: GestureResponderEvent): boolean {
  const { pageX: x, pageY: y, detail = 1, pointerType } = (event?.nativeEvent ?? {}) as Partial<Tapped>
  // The keyboard and screen readers press no place.
  if (!x || !y) return false
  const isNear = change && Math.hypot(x - change.x, y - change.y) < NEAR
  // A mouse may be as fast as it likes: its double clicks are counted.
  const isEarly = pointerType !== 'mouse' && Date.now() - (change?.at ?? 0) < LATE
  if (isNear && (detail > 1 || isEarly)) return true
  latest = { x, y }
  change = undefined
  return false
}

interface Tapped {
  pageX: number
  pageY: number
  /** Browsers count the clicks of a double or triple click. On a slow phone they take a double tap for two single ones. */
  detail: number
  /** Only browsers tell it. */
  pointerType: string
}
