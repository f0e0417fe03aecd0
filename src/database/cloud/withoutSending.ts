import { sql } from 'drizzle-orm'
import type { Tx } from '../'

/**
 * Does work whose changes aren't sent to the cloud. For what every device works out for itself from the same records,
 * like average costs.
 */
export async function withoutSending(tx: Tx, work: () => Promise<void>): Promise<void> {
  await tx.run(sql`update sync_state set receiving = 1`)
  await work()
  await tx.run(sql`update sync_state set receiving = 0`)
}
