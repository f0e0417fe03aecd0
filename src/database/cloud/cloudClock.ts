import { integer, real, sqliteTable } from 'drizzle-orm/sqlite-core'

/** What the device knows of the cloud's clock: one row, or none before the first synchronisation. */
export const cloudClock = sqliteTable('cloud_clock', {
  id: integer('id').primaryKey(),
  /** The milliseconds by which it is ahead of this device's. */
  ahead: real('ahead').notNull(),
})

let ahead = 0

/** Sets what `cloudNow` adds to this device's clock. `cloudTime.ts` calls it whenever the table has changed. */
export const setAhead = (difference: number) => {
  ahead = difference
}

/**
 * The time by the cloud's clock, which all devices of a business share. Whatever is dated when it is saved is dated by
 * it: a phone that is an hour slow would lose stock and money with every count and cut.
 */
export const cloudNow = (): number => Date.now() + ahead

/**
 * The cloud's time of a moment that was noted by this device's clock (`Date.now()`). Convert it when it is saved, not
 * when it is noted: a synchronisation in between may have corrected the difference of the clocks.
 */
export const cloudTimeOf = (noted: number): number => Math.min(noted, Date.now()) + ahead
