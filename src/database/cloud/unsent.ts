import { sql } from 'drizzle-orm'
import type { Tx } from '../'

/** Changes that every device makes for itself, from the same records: they aren't noted as something to send. */
export async function unsent(tx: Tx, work: () => Promise<void>): Promise<void> {
  await tx.run(sql`update sync_state set receiving = 1`)
  await work()
  await tx.run(sql`update sync_state set receiving = 0`)
}
