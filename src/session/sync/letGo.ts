import { limit, query, startAt } from 'firebase/firestore'
import type { Change } from '../../database'
import { groupBy } from '../../lib/groupBy'
import { byId } from './pages'
import type { Pass } from './pass'

/**
 * Whether the cloud refused changes because it no longer has their records: they were deleted so long ago that it has
 * forgotten them. Then they go here too, or an old change would bring them back for everybody. The refusal itself
 * doesn't prove it, since the access rules answer alike.
 */
export async function letGo(pass: Pass, changes: Change[]): Promise<boolean> {
  const { database, reachability } = pass.device
  const changed = changes.filter(({ columns }) => Array.isArray(columns))
  const found = await Promise.all(
    changed.map(async ({ table, id }) => {
      const next = query(byId(pass, table), startAt(id), limit(1))
      return (await pass.wait(reachability.read(next))).docs[0]?.id === id
    }),
  )
  const gone = changed.filter((_, index) => !found[index])
  if (!gone.length) return false
  const ids = [...groupBy(gone, ({ table }) => table)].map(([table, records]) => [
    table,
    records.map(({ id }) => id),
  ])
  await database.receive({}, Object.fromEntries(ids))
  return true
}
