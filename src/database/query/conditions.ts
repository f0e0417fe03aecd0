import { and, asc, eq, inArray } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'

/**
 * Deleted records stay in their tables: old sales still name their product, and a document's number is never given
 * again. Whoever lists, counts or adds up leaves them out with this.
 */
export const alive = ({ isDeleted }: { isDeleted: SQLiteColumn }) => eq(isDeleted, false)

/** The records that a business has, by the id of its owner. */
export const ownedBy = (table: { userId: SQLiteColumn; isDeleted: SQLiteColumn }, ownerId: string) =>
  and(eq(table.userId, ownerId), alive(table))

/**
 * Whether the column has one of the values. A single value is compared with "=": then SQLite can take an index that
 * sorts, too.
 */
export const isOneOf = (column: SQLiteColumn, values: readonly string[]) =>
  values.length === 1 ? eq(column, values[0]) : inArray(column, [...values])

/**
 * The order for tables with one row for each owner or store, like settings. Two devices without network may both have
 * made that row: by this order all devices read and change the same one of them.
 */
export const sameEverywhere = ({ id }: { id: SQLiteColumn }) => asc(id)
