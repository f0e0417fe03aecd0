import { and, asc, eq } from 'drizzle-orm'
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
 * Two devices may each have made the row that answers one question. This order puts the same one first on all of them:
 * that one is read, and that one is changed.
 */
export const sameEverywhere = ({ id }: { id: SQLiteColumn }) => asc(id)
