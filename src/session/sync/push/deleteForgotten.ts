import type { Change } from '../../../database'
import { groupBy } from '../../../lib/groupBy'
import type { Pass } from '../pass'
import { findDocument } from '../pull/pages'

/**
 * Deletes records that the cloud no longer has: they were deleted there so long ago that it has forgotten them. Gives
 * whether there were any, which explains why it refused their changes.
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
