import { and, eq, ne, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { type MovimientoProducto, movimientoProductos } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import { readStored } from '../documents/readDocument'
import { isApart } from '../documents/returnedApart'
import { returnedQuantity } from '../documents/returnedGoods'
import { saveRows } from '../documents/saveRows'
import { updateDocument } from '../documents/updateDocument'
import { linesTouchedHere } from './linesTouchedHere'

// Olga has bought three mugs at 30.00, and brings two of them back. Ana notes that, and corrects the price of the third
// one to 20.00: the returned mugs get a line of their own then. Beto, who hasn't heard of that, notes the same return,
// on the old line, which has one mug left.

/**
 * Does some work while returned pieces that have a line of their own stand on their old one again. It is done so where
 * more has come back of the old line than it holds: there two phones may have noted one return.
 */
export async function withReturnedBack(tx: Tx, work: () => Promise<void>): Promise<void> {
  const found = await tx.values<[ventaId: string, soldId: string, apartId: string]>(sql`
    select sold.movimiento_id, sold.id, apart.id
    from (${linesTouchedHere}) known cross join movimiento_productos sold on sold.id = known.id and sold.is_deleted = 0
    cross join movimiento_productos apart on ${isApart} and apart.is_deleted = 0 and ifnull(apart.parent_id, '') = ''
    where ${returnedQuantity(sql`sold.id`)} > sold.cantidad`)
  const prices = new Map<string, number>()
  for (const [ventaId, soldId, apartId] of found) {
    const { lines } = (await readStored(tx, ventaId))!
    const lineOf = (id: string) => lines.find((line) => line.id === id)!
    if (!prices.has(soldId)) prices.set(soldId, lineOf(soldId).precioUnitario)
    // The id of a component ends with that of the old one.
    const parts = lines.filter(({ parentId }) => parentId === apartId)
    await putBack(tx, lineOf(apartId), lineOf(soldId))
    for (const part of parts) await putBack(tx, part, lineOf(part.id.slice(apartId.length + 1)))
  }
  await work()
  for (const [ventaId, soldId] of found) {
    const sold = (await readStored(tx, ventaId))!.lines.find(({ id }) => id === soldId)!
    const precioUnitario = prices.get(soldId)!
    await updateDocument(tx, ventaId, { lines: [{ ...sold, precioUnitario }], audit: null })
  }
}

/** Adds a line of returned pieces to the one that they were taken from, which gets its price. */
async function putBack(tx: Tx, apart: MovimientoProducto, sold: MovimientoProducto) {
  const together = {
    ...sold,
    precioUnitario: apart.precioUnitario,
    cantidad: sumQuantities([sold.cantidad, apart.cantidad]),
    descuentoPromociones: sumMoney([sold.descuentoPromociones ?? 0, apart.descuentoPromociones ?? 0]),
  }
  await saveRows(tx, movimientoProductos, [apart, sold], [together])
  const { parentId, movimientoId } = movimientoProductos
  await tx
    .update(movimientoProductos)
    .set({ parentId: sold.id })
    .where(and(eq(parentId, apart.id), ne(movimientoId, sold.movimientoId)))
}
