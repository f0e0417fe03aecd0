import { getTableName, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Reader } from '../'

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

/**
 * SQL for what the cloud has in a column of a record that was changed on this phone. The outbox keeps that of the
 * columns that `columnsWithBefore` names.
 */
export const valueInCloud = <T>({ table, name }: SQLiteColumn, id: SQLWrapper): SQL<T> =>
  sql`(select values_before->>${name} from outbox
    where tbl = ${getTableName(table)} and id = ${id} and values_before is not null order by seq limit 1)`

/** Whether somebody has changed this column of a record on this phone, see `changedHere`. */
export async function wasChangedHere(reader: Reader, column: SQLiteColumn, id: string): Promise<boolean> {
  const [row] = await reader.values<[found: number]>(
    sql`select exists (${changedHere(column)} and id = ${id})`,
  )
  return row![0] === 1
}
