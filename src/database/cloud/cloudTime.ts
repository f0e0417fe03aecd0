import { type Database, database, db, onWrite } from '../'
import { cloudClock, cloudNow, noteCloudTime, setAhead } from './cloudClock'
import { dataSet } from './dataSet'

export { cloudNow, cloudTimeOf } from './cloudClock'

/** The measured difference varies with the speed of the answers, in ms. Smaller changes aren't saved. */
const JITTER = 1000

/**
 * Saves how far the cloud's clock is ahead. Each synchronisation calls it with the time that it has just read there.
 */
export async function keepCloudTime(cloudTime: number, device: Database = database): Promise<void> {
  if (device === database) noteCloudTime(cloudTime)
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

// Runs when a file is opened or emptied, too: the difference is kept in the file, and `cloudNow` must know it before
// anything is saved.
onWrite([cloudClock], async () => {
  try {
    const [kept] = await db.select().from(cloudClock)
    setAhead(kept?.ahead ?? 0)
    noteCloudTime(0)
    const [held] = await db.select().from(dataSet)
    const pulledAt = held?.pulledAt ?? 0
    // A phone whose battery was empty may start with a date years ago. The last synchronisation gives the earliest
    // possible time.
    if (cloudNow() < pulledAt) await keepCloudTime(pulledAt)
    noteCloudTime(pulledAt)
  } catch (error) {
    console.warn("[cloudTime] the cloud's clock could not be read:", error)
  }
})
