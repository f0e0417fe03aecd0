import { getTableName, type SQL, sql } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'

// What this phone has changed and not sent yet. Whoever joins it with what other phones have done begins his queries
// here: the outbox is short, and a shop has thousands of documents.

/** SQL that selects the ids of records that aren't sent yet as they are now. */
export const unsent = (table: SQLiteTable): SQL<string> =>
  sql`select id from outbox where tbl = ${getTableName(table)}`

/** SQL that selects the ids of unsent records that were made on this phone. */
export const madeHere = (table: SQLiteTable): SQL<string> => sql`${unsent(table)} and cols = '*'`

/**
 * SQL that selects the ids of records of which somebody has changed this column on this phone. New records aren't among
 * them.
 */
export const changedHere = ({ table, name }: SQLiteColumn): SQL<string> =>
  sql`${unsent(table as SQLiteTable)} and cols || ',' like ${`%,${name},%`}`
