import { and, eq, inArray, type SQL, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { changedHere, unsent, valueInCloud } from '../../database/cloud/unsent'
import { selectIds } from '../../database/query/selectIds'
import { DocumentType, movimientoProductos, movimientos, productos } from '../../database/tables'
import { DAY } from '../../lib/dates'
import { hasTakenOver, isLostSize, moveToProducts, recountTakenOver } from '../documents/lostSizes'

// A shirt comes in S and M, five pieces of each. Ana takes the sizes away: the shirt has ten pieces then, which a stock
// check gives it. Beto, who hasn't heard of that, sells two of S. They must leave the ten: eight are left, on both
// phones.

/** Moves what phones have sold, bought or moved of removed sizes into the stock of the product. */
export async function joinLostSizes(tx: Tx): Promise<void> {
  await joinRemovals(tx)
  const moved = await tx.values<[documentId: string, sizeId: string]>(sql`
    select distinct line.movimiento_id, v.id from (
      select * from (${changedLines} union all ${linesSentLater()}) where producto_id not in (${removedHere})
      union all ${uncountedLines}) line
    cross join productos v on v.id = line.producto_id cross join productos p on p.id = v.parent_id
    where ${isLostSize}`)
  for (const documentId of new Set(moved.map(([id]) => id))) await moveToProducts(tx, documentId)
  // Two phones may have changed the same count, each without what the other has changed of the sizes.
  const countedHere = sql`
    select v.id from movimiento_productos l cross join productos v on v.parent_id = l.producto_id and v.unido_en = l.movido_en
    where l.id in (${unsent(movimientoProductos)})`
  await recountTakenOver(tx, sql`${selectIds(moved.map(([, sizeId]) => sizeId))} union ${countedHere}`)
}

/**
 * The sizes that were removed on this phone, while no other one has heard of it. What the others have sent of them by
 * now is in the count that this phone is about to send.
 */
const removedHere = changedHere(productos.unidoEn)

// Each of the following selects lines by their document and their product.

/**
 * Whether all goods of a document `m` move by a change that leaves its lines as they are: it was deleted, or has
 * arrived.
 */
const movesAsWhole = sql`(m.is_deleted = 1 or m.tipo_movimiento <> ${DocumentType.venta})`

/** What this phone has sold, bought or moved, and not sent yet. */
const changedLines = sql`
  select movimiento_id, producto_id from movimiento_productos where id in (${unsent(movimientoProductos)})
  union all select m.id, l.producto_id from movimientos m cross join movimiento_productos l on l.movimiento_id = m.id
    where m.id in (${unsent(movimientos)}) and ${movesAsWhole}`

/** How long after the removal of a size this phone looks for what others have done meanwhile, in ms. */
export const LOOKED_FOR = 7 * DAY

/**
 * What other phones have sent of a size after its removal was sent. Each phone that hears of both moves it to the
 * product, in the same way.
 */
function linesSentLater(): SQL {
  // The count that a product takes over from its sizes is sent with their removal.
  const removed = sql`
    select v.id, ifnull((select max(m.last_modified_at) from movimiento_productos l
      cross join movimientos m on m.id = l.movimiento_id where ${hasTakenOver}), v.unido_en) as sent_at
    from productos v where v.unido_en > ${cloudNow() - LOOKED_FOR}`
  return sql`
    select m.id, l.producto_id from (${removed}) size cross join movimiento_productos l on l.producto_id = size.id
    cross join movimientos m on m.id = l.movimiento_id and m.tipo_movimiento <> ${DocumentType.comprobacion}
    where l.last_modified_at > size.sent_at or m.last_modified_at > size.sent_at and ${movesAsWhole}`
}

/**
 * What came into a store that had none of the sizes when this phone removed them, and so got no count: another phone
 * has sent some there.
 */
const uncountedLines = sql`
  select m.id, l.producto_id from productos v
  cross join movimiento_productos l on l.producto_id = v.id and l.is_deleted = 0
  cross join movimientos m on m.id = l.movimiento_id and m.tipo_movimiento <> ${DocumentType.comprobacion}
  where v.id in (${removedHere})
    and not exists (select 1 from movimiento_productos own cross join movimientos c on c.id = own.movimiento_id
      where own.producto_id = v.parent_id and own.is_deleted = 0 and c.tienda_id = m.tienda_id and c.is_deleted = 0
        and c.tipo_movimiento = ${DocumentType.comprobacion} and ifnull(own.movido_en, c.fecha) >= v.unido_en)`

/**
 * Makes one removal of two, where another phone has removed the same sizes: both counts hold the earlier moment. What the
 * product sold after it would be missing in the later count.
 */
async function joinRemovals(tx: Tx) {
  const removed = await tx.values<[sizeId: string, productoId: string, here: number, there: number]>(sql`
    select v.id, p.id, v.unido_en, ${valueInCloud(productos.unidoEn, sql`v.id`)} as there
    from productos v cross join productos p on p.id = v.parent_id
    where v.id in (${removedHere}) and ${isLostSize} and there <> v.unido_en`)
  for (const [sizeId, productoId, here, there] of removed) {
    const unidoEn = Math.min(here, there)
    await tx.update(productos).set({ unidoEn }).where(eq(productos.id, sizeId))
    await tx
      .update(movimientoProductos)
      .set({ movidoEn: unidoEn })
      .where(
        and(
          eq(movimientoProductos.productoId, productoId),
          inArray(movimientoProductos.movidoEn, [here, there]),
        ),
      )
  }
}
