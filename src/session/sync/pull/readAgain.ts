import { eq, inArray } from 'drizzle-orm'
import { unread } from '../../../database/cloud/dataSet'
import type { Device } from '../device'
import { beginPass } from '../pass'
import { byId, pagesOf } from './pages'
import { storePage } from './pullEverything'

/**
 * Reads tables again that got a new column with an update: other devices may have filled it before. One page at a time, in
 * the background, so that passes don't wait long.
 */
export function readAgain(device: Device, ownerId: string) {
  device.readingAgain ??= readPages(device, ownerId)
    // The next pass starts it again.
    .catch((error) => console.warn('[sync] reading again broke off:', error))
    .finally(() => {
      device.readingAgain = undefined
    })
}

async function readPages(device: Device, ownerId: string) {
  const { db, write } = device.database
  const findNext = () => db.select().from(unread).where(inArray(unread.table, device.tables)).limit(1)
  for (let [next] = await findNext(); next; [next] = await findNext()) {
    const { table, after } = next
    await device.turns.take(async (wait) => {
      const pass = await beginPass(device, ownerId, wait)
      const page = (await pagesOf(pass, table, byId(pass, table), { after }).next()).value!
      const last = await storePage(pass, table, after, page)
      await write('readAgain', (tx) => {
        const ofTable = eq(unread.table, table)
        return page.isLast
          ? tx.delete(unread).where(ofTable)
          : tx.update(unread).set({ after: last }).where(ofTable)
      })
    })
  }
}
