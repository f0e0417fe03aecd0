import { getTableName } from 'drizzle-orm'
import { onWrite, type Tx, write } from '../../database'
import { dataSet } from '../../database/cloud/dataSet'
import { unsent } from '../../database/cloud/unsent'
import { stockQueue } from '../../database/stock/stockQueue'
import { AVERAGED_AT_ONCE, averageAnew } from './averageCost'

/**
 * Works out the average costs of what other devices have bought, sold, counted or changed, so that all have the same. What
 * is changed here does so when it is saved.
 */
export function startAveragingArrivals(): () => void {
  // Until the first download is complete, each part of it would change them again.
  let isDue = true
  const average = async () => {
    let ids: string[] | undefined
    // The next sale needn't wait for a whole catalogue.
    do {
      await write('averageArrivals', async (tx) => {
        ids ??= await readArrived(tx)
        isDue = !ids
        const some = ids?.splice(0, AVERAGED_AT_ONCE) ?? []
        if (some.length) await unsent(tx, () => averageAnew(tx, some))
      })
    } while (ids?.length)
  }
  return onWrite([stockQueue, dataSet], ({ isFromCloud, tables }) => {
    if (isFromCloud || (isDue && tables.has(getTableName(dataSet))))
      average().catch((error) => console.error('[costs] averaging arrivals:', error))
  })
}

/** The products whose stock has changed: the queue names them until that is computed, a moment later. */
async function readArrived(tx: Tx): Promise<string[] | undefined> {
  const [held] = await tx.select().from(dataSet)
  if (!held?.pulledAt) return undefined
  return (await tx.select().from(stockQueue)).map(({ productId }) => productId)
}
