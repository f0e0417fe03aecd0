import { inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { listed } from '../../database/stockRule'
import type { movimientoDescuentos, movimientoProductos } from '../../database/tables'

/** Whether an edit left rows as they were: it keeps the objects of those that it doesn't change. */
export const isSameRows = (before: readonly object[], after: readonly object[]) =>
  before.length === after.length && after.every((row, index) => row === before[index])

/** Makes a table hold `after` where it held `before`. A row that is the same object in both isn't written. */
export async function saveRows<Table extends typeof movimientoProductos | typeof movimientoDescuentos>(
  tx: Tx,
  table: Table,
  before: readonly Table['$inferSelect'][],
  after: readonly Table['$inferSelect'][],
): Promise<void> {
  const isStored = new Set(before)
  await tx.upsert(
    table,
    after.filter((row) => !isStored.has(row)),
  )
  const isLeft = new Set(after.map(({ id }) => id))
  const gone = before.flatMap(({ id }) => (isLeft.has(id) ? [] : id))
  if (gone.length) await tx.delete(table).where(inArray(table.id, sql`(${listed(gone)})`))
}
