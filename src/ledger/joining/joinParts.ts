import { sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { unsent } from '../../database/cloud/unsent'
import { movimientoProductos } from '../../database/tables'
import { roundQuantity } from '../../lib/quantities'
import { readStored } from '../documents/readDocument'
import { returnedQuantity } from '../documents/returnedGoods'
import { updateDocument } from '../documents/updateDocument'

// Two brake pads were taken off the shelf for Hugo's bicycle. Ana cancels the repair and puts them back, and Beto, who
// hasn't heard of that, does the same: four would be back of two.

/** Lets no more parts of a repair go back on the shelf than it had, where two phones have put the same ones back. */
export async function joinParts(tx: Tx): Promise<void> {
  const repeated = await tx.values<[ventaId: string, productoId: string, pieces: number]>(sql`
    with changed as (select distinct movimiento_id as id, producto_id from movimiento_productos
      where id in (${unsent(movimientoProductos)}))
    select m.id, l.producto_id, round(sum(${returnedQuantity(sql`l.id`)} - l.cantidad), 6) as pieces from changed
    cross join movimientos m on m.id = changed.id and m.orden_servicio_id <> '' and m.is_deleted = 0
    cross join movimiento_productos l on l.movimiento_id = m.id and l.producto_id = changed.producto_id and l.is_deleted = 0
    group by 1, 2 having pieces > 0`)
  for (const [ventaId, productoId, pieces] of repeated) {
    const { movimiento, lines: stored } = (await readStored(tx, ventaId))!
    const back = stored.filter((line) => line.productoId === productoId && line.cantidad < 0).reverse()
    let left = pieces
    const lines = back.map((line) => {
      const taken = Math.min(-line.cantidad, left)
      left = roundQuantity(left - taken)
      return { ...line, cantidad: roundQuantity(line.cantidad + taken) }
    })
    await updateDocument(tx, ventaId, {
      loaded: { movimiento, lines: back.map((line) => ({ ...line, selectedVariants: {} })), discounts: [] },
      lines: lines.filter(({ cantidad }) => cantidad),
      audit: null,
    })
  }
}
