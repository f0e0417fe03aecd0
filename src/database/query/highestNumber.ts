import { and, lte, max, type SQL, sql } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { Reader } from '../file/connect'

/** Numbers that are further above the count of the records are mistakes: people number them one after the other. */
const FURTHEST = 1_000_000

/**
 * The highest number of records that are counted, like documents; 0 where there is none. A new record has the next one. The
 * limit for mistakes grows with each record: otherwise one with that very number would give all later ones the same.
 */
export async function readHighestNumber(reader: Reader, column: SQLiteColumn, of?: SQL): Promise<number> {
  const { table } = column
  const [row] = await reader
    .select({ highest: max(column) })
    .from(table)
    .where(and(of, lte(column, sql`${FURTHEST} + (select count(*) from ${table})`)))
  return Math.max(0, Math.floor(Number(row!.highest)))
}
