import { getTableName } from 'drizzle-orm'
import { index, integer, real, type SQLiteColumn, text } from 'drizzle-orm/sqlite-core'
import { newId } from '../../lib/ids'
import { cloudNow } from '../cloud/cloudClock'

/** The id of every record; the same id names its document in the cloud. */
export const id = () => text('id').primaryKey().$defaultFn(newId)

/** A yes or no, kept as 1 or 0. */
export const flag = <Name extends string>(name: Name) => integer(name, { mode: 'boolean' })

/**
 * When the record was made, and when it last changed, in epoch milliseconds like all times. Never set `lastModifiedAt`:
 * the cloud does when a change arrives there.
 */
export const timeColumns = () => ({
  createdAt: real('created_at').notNull().$defaultFn(cloudNow),
  lastModifiedAt: real('last_modified_at').notNull().$defaultFn(cloudNow),
})

/**
 * The business the record belongs to (the uid of its owner), and whether it was deleted. The owner has no
 * default on purpose: a record without one is found by no screen and never reaches the cloud.
 */
export const ownerColumns = () => ({
  userId: text('user_id').notNull(),
  isDeleted: flag('is_deleted').notNull().default(false),
})

/** The columns that nearly every table ends with. */
export const commonColumns = () => ({ ...timeColumns(), ...ownerColumns() })

/**
 * One index for each argument: a column, or a list of columns that are looked up together. None for the owner: a device
 * holds one business, so that index fits every row, and SQLite would take it in place of a better one.
 */
export const indexed = (...keys: (SQLiteColumn | [SQLiteColumn, ...SQLiteColumn[]])[]) =>
  keys.map((key) => {
    const columns: [SQLiteColumn, ...SQLiteColumn[]] = Array.isArray(key) ? key : [key]
    const name = [getTableName(columns[0].table), ...columns.map((column) => column.name)].join('_')
    return index(name).on(...columns)
  })
