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

/** With one value the index gives the rows in its order; with several they have to be sorted. */
export const isOneOf = (column: SQLiteColumn, values: readonly string[]) =>
  values.length === 1 ? eq(column, values[0]) : inArray(column, [...values])

/**
 * Two devices may each have made the row that answers one question. This order puts the same one first on all of them:
 * that one is read, and that one is changed.
 */
export const sameEverywhere = ({ id }: { id: SQLiteColumn }) => asc(id)
