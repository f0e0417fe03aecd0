import { type Database, database, db, onWrite } from '../'
import { cloudClock, cloudNow, setAhead } from './cloudClock'
import { dataSet } from './dataSet'

export { cloudNow, cloudTimeOf } from './cloudClock'

/** Slow answers make the cloud seem late. By less than this the difference isn't worth a change. */
const JITTER = 1000

/** Remembers the cloud's clock. Each synchronisation tells what it has just read there. */
export async function keepCloudTime(cloudTime: number, device: Database = database): Promise<void> {
  const difference = cloudTime - Date.now()
  const [kept] = await device.db.select().from(cloudClock)
  if (kept && Math.abs(kept.ahead - difference) < JITTER) return
  await device.write('keepCloudTime', (tx) =>
    tx
      .insert(cloudClock)
      .values({ id: 1, ahead: difference })
      .onConflictDoUpdate({ target: cloudClock.id, set: { ahead: difference } }),
  )
  if (device === database) setAhead(difference)
}

// It stands in the file, and leaves with it. The file is open before anybody can save something.
onWrite([cloudClock], async () => {
  try {
    const [kept] = await db.select().from(cloudClock)
    setAhead(kept?.ahead ?? 0)
    const [held] = await db.select().from(dataSet)
    // A phone whose battery was empty may wake up in another year. It can't be earlier than the cloud said last.
    if (held?.pulledAt && cloudNow() < held.pulledAt) await keepCloudTime(held.pulledAt)
  } catch (error) {
    console.warn("[cloudTime] the cloud's clock could not be read:", error)
  }
})
