import { and, eq, type SQLWrapper } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import { newId } from '../../lib/ids'
import type { Tx } from '../file/connect'
import { alive } from '../query/conditions'

/**
 * The id of something that is known by its name: two phones that both make it before they hear of each other make one.
 * Where a record has it already, which may be called otherwise by now, the new one is another.
 */
export async function freeId(
  tx: Tx,
  table: SQLiteTable & { id: SQLiteColumn; isDeleted: SQLiteColumn & SQLWrapper },
  derived: string,
): Promise<string> {
  return (await tx.$count(table, and(eq(table.id, derived), alive(table)))) ? newId() : derived
}
