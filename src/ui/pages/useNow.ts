import { useSyncExternalStore } from 'react'
import { MINUTE } from '../../lib/dates'

/** A new minute, or day, is noticed so soon. */
const TICK = 10_000

const follow = (onChange: () => void) => {
  const timer = setInterval(onChange, TICK)
  return () => clearInterval(timer)
}

/**
 * The time to the minute, for all that changes while nobody touches it: "Hace 4 min", "Hoy", how urgent a repair is. Give
 * `startOfDay` where only the day matters, and the page isn't drawn again before midnight.
 */
export function useNow(read = (now: number) => now): number {
  const now = () => read(Math.floor(Date.now() / MINUTE) * MINUTE)
  return useSyncExternalStore(follow, now, now)
}
