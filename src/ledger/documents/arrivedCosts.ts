import { onWrite, write } from '../../database'
import { dataSet } from '../../database/dataSet'
import { stockQueue } from '../../database/stockQueue'
import { unsent } from '../../database/unsent'
import { averageAnew } from './averageCost'

/**
 * Works out the average costs of what other devices have bought, sold, counted or changed, so that all have the same. What
 * is changed here does so when it is saved.
 */
export function startAveragingArrivals(): () => void {
  // What an earlier run left over, or the first download: until it is complete, each part of it would change them again.
  let isDue = true
  return onWrite([stockQueue, dataSet], ({ isFromCloud }) => {
    if (!isFromCloud && !isDue) return
    write('averageArrivals', async (tx) => {
      const [held] = await tx.select().from(dataSet)
      isDue = !held?.pulledAt
      if (isDue) return
      // It names the products whose stock has changed, until that is computed a moment later.
      const queued = await tx.select({ id: stockQueue.productId }).from(stockQueue)
      await unsent(tx, () =>
        averageAnew(
          tx,
          queued.map(({ id }) => id),
        ),
      )
    }).catch((error) => console.error('[costs] averaging arrivals:', error))
  })
}
