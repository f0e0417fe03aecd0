import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { useReadOnce } from '../../database/useReadOnce'

/** What `RefreshButton` and the page need of a report. */
export interface Report<T> {
  /** The last result stays while another one is read, but not when that fails: figures must not look newer than they are. */
  data?: T
  error?: Error
  retry?: () => Promise<void>
  isLoading: boolean
  refresh: () => void
}

/**
 * Reads a report when its page opens, when somebody comes back to it, for each new `key` (store, period, filters) and
 * when asked to. It doesn't follow each sale: adding up a year takes a while. The newest choice always wins.
 */
export function useReport<T>(key: string, read: () => Promise<T>): Report<T> {
  const [turn, setTurn] = useState(0)
  const refresh = useCallback(() => setTurn((turn) => turn + 1), [])
  const wasLeft = useRef(false)
  useFocusEffect(
    useCallback(() => {
      if (wasLeft.current) refresh()
      return () => {
        wasLeft.current = true
      }
    }, [refresh]),
  )
  const { data, error, retry } = useReadOnce(`${key} ${turn}`, read)
  const [last, setLast] = useState(data)
  if (data !== undefined && data !== last) setLast(data)
  return {
    data: error ? undefined : (data ?? last),
    error,
    retry,
    isLoading: data === undefined && !error,
    refresh,
  }
}
