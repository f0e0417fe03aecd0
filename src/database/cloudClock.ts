import { integer, real, sqliteTable } from 'drizzle-orm/sqlite-core'

/** What the device knows of the cloud's clock: one row, or none before the first synchronisation. */
export const cloudClock = sqliteTable('cloud_clock', {
  id: integer('id').primaryKey(),
  /** The milliseconds by which it is ahead of this device's. */
  ahead: real('ahead').notNull(),
})
