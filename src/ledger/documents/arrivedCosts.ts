import { getTableName } from 'drizzle-orm'
import { onWrite, type Tx, write } from '../../database'
import { dataSet } from '../../database/cloud/dataSet'
import { withoutSending } from '../../database/cloud/withoutSending'
import { stockQueue } from '../../database/stock/stockQueue'
import { AVERAGED_AT_ONCE, averageAnew } from './averageCost'

/**
 * Works out the average cost of products anew whenever documents or products arrive from other devices, so that all devices
 * have the same. Changes that are made on this device do so when they are saved.
 */
export function startAveragingArrivals(): () => void {
  // Whether averages wait for the first download to be complete: before, each part of it would change them again.
  let isWaiting = true
  const average = async () => {
    let ids: string[] | undefined
    // In several writes, so that a sale needn't wait for a whole catalogue.
    do {
      await write('averageArrivals', async (tx) => {
        ids ??= await readArrived(tx)
        isWaiting = !ids
        const some = ids?.splice(0, AVERAGED_AT_ONCE) ?? []
        if (some.length) await withoutSending(tx, () => averageAnew(tx, some))
      })
    } while (ids?.length)
  }
  return onWrite([stockQueue, dataSet], ({ isFromCloud, tables }) => {
    if (isFromCloud || (isWaiting && tables.has(getTableName(dataSet))))
      average().catch((error) => console.error('[costs] averaging arrivals:', error))
  })
}

/**
 * The products whose stock has changed: the queue names them until it is computed anew, a moment later. `undefined` while the
 * first download isn't complete.
 */
async function readArrived(tx: Tx): Promise<string[] | undefined> {
  const [held] = await tx.select().from(dataSet)
  if (!held?.pulledAt) return undefined
  return (await tx.select().from(stockQueue)).map(({ productId }) => productId)
}
