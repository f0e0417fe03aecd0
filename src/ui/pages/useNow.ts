import { useSyncExternalStore } from 'react'
import { MINUTE } from '../../lib/dates'

/** How often the clock is read, in ms. */
const TICK = 10_000

const follow = (onChange: () => void) => {
  const timer = setInterval(onChange, TICK)
  return () => clearInterval(timer)
}

/**
 * The present time, to the minute, for texts that change by themselves: "Hace 4 min", "Hoy". With `useNow(startOfDay)`
 * the page is drawn again only at midnight. `clock` gives the time in ms.
 */
export function useNow(read = (now: number) => now, clock = Date.now): number {
  const now = () => read(Math.floor(clock() / MINUTE) * MINUTE)
  return useSyncExternalStore(follow, now, now)
}
