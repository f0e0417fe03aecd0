import type { Change } from '../../../database'
import { groupBy } from '../../../lib/groupBy'
import type { Pass } from '../pass'
import { findDocument } from '../pull/pages'

/**
 * Whether the cloud refused changes because it no longer has their records: they were deleted so long ago that it has
 * forgotten them. Then they go here too, or an old change would bring them back for everybody.
 */
export async function deleteForgottenRecords(pass: Pass, changes: Change[]): Promise<boolean> {
  const changed = changes.filter(({ columns }) => Array.isArray(columns))
  const found = await Promise.all(changed.map(({ table, id }) => findDocument(pass, table, id)))
  const gone = changed.filter((_, index) => !found[index])
  if (!gone.length) return false
  const ids = [...groupBy(gone, ({ table }) => table)].map(([table, records]) => [
    table,
    records.map(({ id }) => id),
  ])
  await pass.device.database.receive({}, Object.fromEntries(ids))
  return true
}
