import { runTransaction, type Transaction } from 'firebase/firestore'
import type { Change } from '../../../database'
import type { Pass } from '../pass'

/** How many documents are read at once: more requests would block a slow line until it seems dead. */
const READ_AT_ONCE = 10

/**
 * Writes in a transaction, which fails without a connection. The SDK's other writes would wait in memory, and overwrite
 * much later what others have written meanwhile.
 */
export const transact = (
  { device, wait }: Pass,
  work: (transaction: Transaction) => Promise<void>,
  characters?: number,
) => wait(device.reachability.write(runTransaction(device.firestore, work, { maxAttempts: 1 }), characters))

/** Does some work that reads the document of each change. */
export async function readEach(changes: readonly Change[], work: (change: Change) => Promise<void>) {
  for (let start = 0; start < changes.length; start += READ_AT_ONCE) {
    await Promise.all(changes.slice(start, start + READ_AT_ONCE).map(work))
  }
}
