import { and, eq, type InferInsertModel, type SQL } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import { type Tx, write } from '../../database'
import { alive } from '../../database/query/conditions'
import { Problem } from '../../lib/problems'

type RecordTable = SQLiteTable & { id: SQLiteColumn; isDeleted: SQLiteColumn }

/**
 * Changes columns of one record. Those left out stay as they are, or as another device changes them meanwhile. Fails
 * with a text for the user when the record is gone, or isn't one that `onlyIf` allows to change.
 */
export async function changeRecord<Table extends RecordTable>(
  table: Table,
  id: string,
  columns: Partial<InferInsertModel<Table>>,
  onlyIf?: SQL,
): Promise<void> {
  if (Object.values(columns).every((value) => value === undefined)) return
  await write('changeRecord', (tx) => changeRecordIn(tx, table, id, columns, onlyIf))
}

/** The same as part of a larger write. */
export async function changeRecordIn<Table extends RecordTable>(
  tx: Tx,
  table: Table,
  id: string,
  columns: Partial<InferInsertModel<Table>>,
  onlyIf?: SQL,
): Promise<void> {
  const changed = await tx
    .update(table)
    // The id makes sure that something is set even without columns: only so is a missing record noticed.
    .set({ id, ...columns } as never)
    .where(and(eq(table.id, id), alive(table), onlyIf))
    .returning({ id: table.id })
  if (!changed.length)
    throw new Problem('Ya no se puede cambiar: es posible que se haya eliminado en otro dispositivo.')
}
