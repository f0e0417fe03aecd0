import { sql } from 'drizzle-orm'
import { useLive } from '../../../database'
import { REFUSED_COUNT, WAITING_COUNT } from '../../../database/cloud/outbox'
import { useSyncStore } from '../useSyncStore'

/** The changes of this device that the cloud doesn't have yet. */
export interface Unsent {
  /** False until the changes are counted. */
  isRead: boolean
  waiting: number
  /** How many of them the cloud has refused. */
  refused: number
  /** For a day the synchronisation has failed, though the cloud can be reached. */
  isStuck: boolean
  /** Why the last synchronisation failed, if it did. */
  error: string
}

const counts = sql<
  [waiting: number, refused: number][]
>`${sql.raw(`select (${WAITING_COUNT}), (${REFUSED_COUNT})`)}`

export function useUnsent(): Unsent {
  const { data } = useLive(counts)
  const [[waiting, refused] = [0, 0]] = data ?? []
  const isStuck = useSyncStore((state) => state.isStuck)
  const error = useSyncStore((state) => state.error)
  return { isRead: !!data, waiting, refused, isStuck: isStuck && waiting > 0, error }
}
