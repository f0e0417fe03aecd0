import { integer, real, sqliteTable } from 'drizzle-orm/sqlite-core'

/** What the device knows of the cloud's clock: one row, or none before the first synchronisation. */
export const cloudClock = sqliteTable('cloud_clock', {
  id: integer('id').primaryKey(),
  /** The milliseconds by which it is ahead of this device's. */
  ahead: real('ahead').notNull(),
})

let ahead = 0

/** What the table says: `cloudTime.ts` follows it. */
export const setAhead = (difference: number) => {
  ahead = difference
}

/**
 * The time by the cloud's clock, which all devices of a business share. Whatever is dated when it is saved is dated by
 * it: a phone that is an hour slow would lose stock and money with every count and cut.
 */
export const cloudNow = (): number => Date.now() + ahead

/**
 * The same for a moment that this device has noted by its own clock: what it hears of the cloud's clock meanwhile changes
 * nothing about how long ago it was.
 */
export const cloudTimeOf = (noted: number): number => Math.min(noted, Date.now()) + ahead
