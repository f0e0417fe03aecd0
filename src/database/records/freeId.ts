import { and, eq, type SQLWrapper } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import { newId } from '../../lib/ids'
import type { Tx } from '../file/connect'
import { alive } from '../query/conditions'

/**
 * The id for a new record that is known by its name, like a brand. `derived` comes from the name (`deriveId`), so that
 * two phones without network which both create the brand create the same record. If a record has that id already, it
 * was renamed since, and the new one gets an id of its own.
 */
export async function freeId(
  tx: Tx,
  table: SQLiteTable & { id: SQLiteColumn; isDeleted: SQLiteColumn & SQLWrapper },
  derived: string,
): Promise<string> {
  return (await tx.$count(table, and(eq(table.id, derived), alive(table)))) ? newId() : derived
}
