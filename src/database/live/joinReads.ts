import type { LiveResult } from './liveQueries'

type Found<Read> = Read extends LiveResult<infer T> ? T : undefined

/**
 * The results of several live queries as one. `data` is missing until all of them are read, so that no part of a page
 * looks empty meanwhile. `error` is that of a failed one, and `retry` reads all failed ones again. A query that is
 * undefined has undefined as its data.
 */
export function joinReads<Reads extends Record<string, LiveResult<unknown> | undefined>>(
  reads: Reads,
): LiveResult<{ [Name in keyof Reads]: Found<Reads[Name]> }> {
  const asked = Object.values(reads).filter((read) => read !== undefined)
  const unread = asked.filter(({ data }) => data === undefined)
  const failed = asked.filter(({ error }) => error)
  const found = Object.entries(reads).map(([name, read]) => [name, read?.data])
  return {
    data: unread.length ? undefined : Object.fromEntries(found),
    // A failed query that still has its last data is no reason to hide the page while others are being read.
    error: (unread.length ? unread : failed).find(({ error }) => error)?.error,
    retry: failed.length
      ? async () => {
          await Promise.all(failed.map(({ retry }) => retry?.()))
        }
      : undefined,
  }
}
