import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { type LiveQueries, type LiveQuery, type LiveResult, toSource } from './liveQueries'

/** The live result of a query of one database; `index.ts` has the hook for the app's. */
export function useLiveOf<T>(live: LiveQueries, query: LiveQuery<T> | undefined): LiveResult<T> {
  const latest = query && toSource(query)
  // biome-ignore lint/correctness/useExhaustiveDependencies: sources of equal keys are the same query
  const source = useMemo(() => latest, [latest?.key])
  const subscribe = useCallback(
    (reader: () => void) => (source ? live.subscribe(source, reader) : () => {}),
    [live, source],
  )
  const result = () => live.result(source?.key ?? '') as LiveResult<T>
  return useSyncExternalStore(subscribe, result, result)
}
