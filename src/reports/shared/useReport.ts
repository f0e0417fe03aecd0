import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { useReadOnce } from '../../database/live/useReadOnce'
import { startOfDay } from '../../lib/dates'
import { Problem } from '../../lib/problems'
import { useCloudNow } from '../../session/useCloudNow'
import { useSettled } from '../../ui'

/** What `RefreshButton` and the page need of a report. */
export interface Report<T> {
  /**
   * While it is read again the last result stays, but not when that fails, nor for long below a new choice: figures must
   * not be taken for others.
   */
  data?: T
  error?: Error
  retry?: () => Promise<void>
  isLoading: boolean
  refresh: () => void
}

/**
 * Reads a report when its page opens, when somebody comes back to it, for each new `key` (store, period, filters) and
 * when asked to. It doesn't follow each sale: adding up a year takes a while. The newest choice always wins. `failed` is
 * what the user reads when it can't be read: "Error al cargar los datos del reporte".
 */
export function useReport<T>(key: string, failed: string, read: () => Promise<T>): Report<T> {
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
  // "Hoy" is another day after midnight.
  const today = useCloudNow(startOfDay)
  const { data, error, retry } = useReadOnce(`${key} ${turn} ${today}`, () =>
    read().catch((cause) => {
      throw new Problem(failed, { cause })
    }),
  )
  const [last, setLast] = useState({ key, data })
  if (data !== undefined && data !== last.data) setLast({ key, data })
  const isNewChoice = useSettled(key) !== key
  return {
    data: error ? undefined : (data ?? (last.key === key || isNewChoice ? last.data : undefined)),
    error,
    retry,
    isLoading: data === undefined && !error,
    refresh,
  }
}
