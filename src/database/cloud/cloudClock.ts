import { integer, real, sqliteTable } from 'drizzle-orm/sqlite-core'

/** What the device knows of the cloud's clock: one row, or none before the first synchronisation. */
export const cloudClock = sqliteTable('cloud_clock', {
  id: integer('id').primaryKey(),
  /** The milliseconds by which it is ahead of this device's. */
  ahead: real('ahead').notNull(),
})

const MINUTE = 60_000

let ahead = 0
let lastRead = 0

/** Sets what `cloudNow` adds to this device's clock. `cloudTime.ts` calls it whenever the table has changed. */
export const setAhead = (difference: number) => {
  ahead = difference
}

/** Notes the cloud's time as it was last read there: from then on it can't be earlier. */
export const noteCloudTime = (time: number) => {
  lastRead = time
}

/**
 * The time by the cloud's clock, which all devices of a business share. Whatever is dated when it is saved is dated by
 * it: a phone that is an hour slow would lose stock and money with every count and cut.
 */
export function cloudNow(): number {
  const now = Date.now() + ahead
  // The clocks were compared only roughly.
  if (now > lastRead - MINUTE) return now
  // Somebody has put back the date of this device.
  ahead += lastRead - now
  return lastRead
}

/**
 * The cloud's time of a moment that was noted by this device's clock (`Date.now()`). Convert it when it is saved, not
 * when it is noted: a synchronisation in between may have corrected the difference of the clocks.
 */
export const cloudTimeOf = (noted: number): number => cloudNow() - Math.max(0, Date.now() - noted)
