import { useCallback, useMemo, useState, useSyncExternalStore } from 'react'
import { type LiveQueries, type LiveQuery, type LiveResult, type LiveSource, toSource } from './liveQueries'

export interface LiveOptions {
  /**
   * Gives the last result until that of a changed query is read: so a list doesn't flicker when people search or
   * filter.
   */
  keep?: boolean
}

/** The live result of a query of one database; `index.ts` has the hook for the app's. */
export function useLiveOf<T>(
  live: LiveQueries,
  query: LiveQuery<T> | undefined,
  { keep = false }: LiveOptions = {},
): LiveResult<T> {
  const latest = query && toSource(query)
  // biome-ignore lint/correctness/useExhaustiveDependencies: sources of equal keys are the same query
  const source = useMemo(() => latest, [latest?.key])
  const result = useSource<T>(live, source)
  const isReading = source !== undefined && result.data === undefined && !result.error
  const [last, setLast] = useState(result)
  if (keep && !isReading && last !== result) setLast(result)
  return keep && isReading ? last : result
}

/** The live result of a query that `toSource` has made ready. */
export function useSource<T>(live: LiveQueries, source: LiveSource | undefined): LiveResult<T> {
  const subscribe = useCallback(
    (reader: () => void) => (source ? live.subscribe(source, reader) : () => {}),
    [live, source],
  )
  const result = () => live.result(source?.key ?? '') as LiveResult<T>
  return useSyncExternalStore(subscribe, result, result)
}
