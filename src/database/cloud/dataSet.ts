import { real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { newId } from '../../lib/ids'

/** Whose records the database holds: one row, or none after a reset. The synchronisation keeps it. */
export const dataSet = sqliteTable('data_set', {
  ownerId: text('owner_id').primaryKey(),
  /** The name under which the cloud knows this device. */
  deviceId: text('device_id').notNull().$defaultFn(newId),
  /** The cloud's time when the last complete download began. */
  pulledAt: real('pulled_at'),
  /** The cloud's time when the last search for changes that arrived late began, see `lateChanges.ts`. */
  lookedBackAt: real('looked_back_at'),
  /** Since when each synchronisation fails, though the cloud can be reached. */
  failingSince: real('failing_since'),
  /** The last batch that arrived in the cloud. */
  lastBatch: text('last_batch'),
  /** The cloud's time up to which an interrupted synchronisation has read the changes. */
  readUpTo: real('read_up_to'),
  /** How far a download of everything has got, as JSON. */
  loading: text('loading'),
})

/**
 * Tables that got a new column with an update of the app. Their records are read from the cloud once more; `after` is
 * the id of the last one read.
 */
export const unread = sqliteTable('unread', {
  table: text('tbl').primaryKey(),
  after: text('after').notNull(),
})
