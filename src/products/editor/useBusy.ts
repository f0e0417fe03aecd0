import { useEffect, useRef, useState } from 'react'

/** After so many milliseconds the page says what it is doing. */
const SLOW_AFTER = 1500

/** Whether the page is saving something, and whether that takes long. */
export function useBusy() {
  const [state, setState] = useState<'idle' | 'busy' | 'slow'>('idle')
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const end = () => {
    clearTimeout(timer.current)
    setState('idle')
  }
  useEffect(() => () => clearTimeout(timer.current), [])
  const busyWhile = async <T>(work: () => Promise<T>): Promise<T> => {
    setState('busy')
    timer.current = setTimeout(() => setState('slow'), SLOW_AFTER)
    try {
      return await work()
    } finally {
      end()
    }
  }
  return { isBusy: state !== 'idle', isSlow: state === 'slow', busyWhile }
}
