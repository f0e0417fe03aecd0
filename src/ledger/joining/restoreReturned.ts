import { and, eq, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { changedHere } from '../../database/cloud/unsent'
import { DocumentType, movimientoProductos, movimientos } from '../../database/tables'
import { roundQuantity } from '../../lib/quantities'
import { returnedQuantity } from '../documents/returnedGoods'
import { linesTouchedHere } from './linesTouchedHere'

// Hugo brings back two coffees, and Beto pays him his 150.00. Ana, who hasn't heard of that, corrects the sale to one
// coffee, or deletes it. Both put the same coffees on the shelf, and Hugo would have got money for something that he
// never bought.

/**
 * Restores what was sold where its goods have come back: a deleted sale, and lines that were removed or lowered, which
 * keep at least what was returned of them. Gives the ids of the sales whose lines it has changed. A sale can be deleted
 * after its return.
 */
export async function restoreReturned(tx: Tx): Promise<string[]> {
  // This phone has changed the return, the line that was sold, or the sale.
  const lines = await tx.values<[id: string, ventaId: string, left: number, returned: number]>(sql`
    with sold as (${linesTouchedHere}
      union select id from movimiento_productos where movimiento_id in (${changedHere(movimientos.isDeleted)}))
    select l.id, venta.id, iif(l.is_deleted, 0, l.cantidad) as "left", ${returnedQuantity(sql`l.id`)} as returned
    from sold cross join movimiento_productos l on l.id = sold.id
    cross join movimientos venta on venta.id = l.movimiento_id and venta.tipo_movimiento = ${DocumentType.venta}
    where returned > iif(venta.is_deleted, 0, max(0, "left"))`)
  const changed = new Set<string>()
  for (const [id, ventaId, left, returned] of lines) {
    await tx
      .update(movimientos)
      .set({ isDeleted: false })
      .where(and(eq(movimientos.id, ventaId), eq(movimientos.isDeleted, true)))
    if (left >= returned) continue
    changed.add(ventaId)
    await tx
      .update(movimientoProductos)
      .set({ cantidad: roundQuantity(returned), isDeleted: false })
      .where(eq(movimientoProductos.id, id))
  }
  return [...changed]
}
