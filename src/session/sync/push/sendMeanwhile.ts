import { sql } from 'drizzle-orm'
import type { Pass } from '../pass'
import { push } from './push'
import { closedHere, restoreNeededRecords } from './restoreNeeded'

/**
 * Sends the changes of this device while others are still being read, which takes minutes on a slow line. What needs all
 * of these waits for the end of the pass: edited documents that others have changed, too, and the closing of a store, which
 * may be the last one by now.
 */
export async function sendMeanwhile(pass: Pass): Promise<void> {
  const { db } = pass.device.database
  const [waiting] = await db.values<[changes: number, closedStores: number]>(sql`
    select count(*), ifnull(sum(tbl = 'tiendas' and id in (${closedHere})), 0) from outbox where refused_at is null`)
  const [changes, closedStores] = waiting!
  if (!changes || closedStores) return
  await restoreNeededRecords(pass)
  await push(pass, false)
}
