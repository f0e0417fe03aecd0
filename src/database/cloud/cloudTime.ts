import { type Database, database, db, onWrite } from '../'
import { unlessDamaged } from '../file/errors'
import { moveTimesBack, readLatestTime } from './aheadTimes'
import { cloudClock, cloudNow, knownDifference, noteTime, setAhead, watchDate } from './cloudClock'
import { dataSet } from './dataSet'

export { cloudNow, cloudTimeOf } from './cloudClock'

/**
 * The measured difference varies with the speed of the answers, in ms. Smaller changes aren't saved, and times that are
 * ahead by less are right.
 */
const JITTER = 1000

/**
 * Saves how far the cloud's clock is ahead. Each synchronisation calls it with the difference that it has just measured. What
 * this device has dated later than the cloud's time moves back together with its clock.
 */
export async function keepClockDifference(measured: number, device: Database = database): Promise<void> {
  const [kept] = await device.db.select().from(cloudClock)
  const isKept = kept !== undefined && Math.abs(kept.ahead - measured) < JITTER
  const ahead = isKept ? kept.ahead : measured
  // Read anew each time: while this waits for a long write, the shop goes on.
  const cloudTime = () => Date.now() + ahead
  const set = () => {
    if (device !== database) return
    setAhead(ahead)
    noteTime(cloudTime())
  }
  const latest = (await readLatestTime(device.db).catch(unlessDamaged)) ?? 0
  const wasAhead = latest > cloudTime() + JITTER
  if (isKept && !wasAhead) return set()
  await device.write('keepClockDifference', async (tx) => {
    if (wasAhead) await moveTimesBack(tx, cloudTime(), device === database ? cloudNow() : 0)
    await tx
      .insert(cloudClock)
      .values({ id: 1, ahead })
      .onConflictDoUpdate({ target: cloudClock.id, set: { ahead } })
    // Not after the write: what the next one saves must be dated by the new time already.
    set()
  })
}

// Runs when a file is opened or emptied, too: the difference is kept in the file, and `cloudNow` must know it before
// anything is saved. A phone whose battery was empty may start with a date years ago: the last synchronisation and what
// was saved since give the earliest possible time.
onWrite([cloudClock], async () => {
  try {
    const [kept] = await db.select().from(cloudClock)
    setAhead(kept?.ahead ?? 0)
    noteTime(await readLatestTime(db))
  } catch (error) {
    console.warn("[cloudTime] the cloud's clock could not be read:", error)
  }
})

// A date from before the last synchronisation is wrong. Any later one is taken for right: it was ahead until now.
watchDate(async () => {
  try {
    const [held] = await db.select().from(dataSet)
    if (Date.now() + knownDifference() > (held?.pulledAt ?? 0)) await keepClockDifference(knownDifference())
  } catch (error) {
    console.warn('[cloudTime] the date could not be followed:', error)
  }
})
