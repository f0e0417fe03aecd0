import type { LiveResult } from '../live/liveQueries'

type Found<Read> = Read extends LiveResult<infer T> ? T : undefined

/**
 * Several reads as one: what they found once all have, for nothing may look empty that wasn't read. If one of them
 * can't be read it tells why, and `retry` tries all that failed. A part that isn't asked for is undefined.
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
    // What has old data doesn't keep the others from being read.
    error: (unread.length ? unread : failed).find(({ error }) => error)?.error,
    retry: failed.length
      ? async () => {
          await Promise.all(failed.map(({ retry }) => retry?.()))
        }
      : undefined,
  }
}
