import type { Tx } from '../../database'
import type { movimientoDescuentos, movimientoProductos } from '../../database/tables'

/** Whether an edit left rows as they were: it keeps the objects of those that it doesn't change. */
export const isSameRows = (before: readonly object[], after: readonly object[]) =>
  before.length === after.length && after.every((row, index) => row === before[index])

/**
 * Saves the rows of a document as they are after an edit. A row that is the same object in `before` and `after` isn't
 * written. A removed row is kept, marked as deleted: another phone may have taken back goods of that line.
 */
export async function saveRows<Table extends typeof movimientoProductos | typeof movimientoDescuentos>(
  tx: Tx,
  table: Table,
  before: readonly Table['$inferSelect'][],
  after: readonly Table['$inferSelect'][],
): Promise<void> {
  const isStored = new Set(before)
  const isLeft = new Set(after.map(({ id }) => id))
  const gone = before.filter(({ id }) => !isLeft.has(id))
  await tx.upsert(table, [
    ...after.filter((row) => !isStored.has(row)),
    ...gone.map((row) => ({ ...row, isDeleted: true })),
  ])
}
