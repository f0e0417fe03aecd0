import { type SQL, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { DocumentType, ReturnLineKind, refundInfo } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { sumMoney } from '../../lib/money'
import { roundQuantity } from '../../lib/quantities'
import { deleteDocument } from './deleteDocument'
import { readDocument } from './readDocument'
import { isPartOf, returnedQuantity } from './returnedGoods'
import { updateDocument } from './updateDocument'

/**
 * Deletes a return of this phone that wasn't sent yet, where another phone has noted the return of the same goods, and handed
 * out the same for them. With both more would have come back than was sold, and the line that was sold would be raised to that.
 */
export async function dropRepeatedReturns(tx: Tx) {
  const ownQuantity = sql`(select sum(own.cantidad) from movimiento_productos own
    where own.movimiento_id = devolucion.id and own.parent_id = line.parent_id and own.is_deleted = 0)`
  const returned = returnedQuantity(sql`line.parent_id`)
  // More has come back than was sold, and the other returns hold at least as much as this one.
  const isRepeated = sql`exists (select 1 from movimiento_productos sold
    where sold.id = line.parent_id and sold.is_deleted = 0 and sold.cantidad > 0
      and round(${returned} - sold.cantidad, 4) > 0 and round(${returned} - 2 * ${ownQuantity}, 4) >= 0)`
  const isHandedOutTwice = sql`line.nombre_manual = ${ReturnLineKind.cambio} and exists (select 1
    from movimiento_productos own cross join movimiento_productos back on back.parent_id = own.parent_id
    cross join movimientos d on d.id = back.movimiento_id and d.is_deleted = 0
    cross join movimiento_productos given on given.movimiento_id = d.id
    where own.movimiento_id = devolucion.id and own.parent_id <> '' and d.id <> devolucion.id and given.is_deleted = 0
      and given.nombre_manual = line.nombre_manual and given.producto_id is line.producto_id
      and given.cantidad = line.cantidad)`
  const repeated = await tx.values<[id: string]>(sql`select devolucion.id from outbox o
    cross join movimientos devolucion on devolucion.id = o.id
    where o.tbl = 'movimientos' and o.cols = '*' and devolucion.is_deleted = 0
      and devolucion.tipo_movimiento = ${DocumentType.devolucion}
      and exists (select 1 from movimiento_productos line where line.movimiento_id = devolucion.id and line.is_deleted = 0)
      and not exists (select 1 from movimiento_productos line
        where line.movimiento_id = devolucion.id and line.is_deleted = 0
          and not (${isRepeated}) and not (${isHandedOutTwice}))`)
  for (const [id] of repeated) {
    await deleteDocument(tx, id, 'Devolución repetida: ya se había registrado en otro dispositivo.')
  }
}

/**
 * Takes the pieces that another phone has noted as returned too out of returns of this phone that weren't sent yet. What only
 * this phone has taken back stays in them.
 */
export async function dropRepeatedPieces(tx: Tx) {
  const unsent = sql`select d.id from outbox o cross join movimientos d on d.id = o.id
    where o.tbl = 'movimientos' and o.cols = '*' and d.is_deleted = 0
      and d.tipo_movimiento = ${DocumentType.devolucion}`
  const found = await readRepeated(tx, unsent)
  for (const id of new Set(found.map(([devolucionId]) => devolucionId))) {
    // Two returns of this phone may be of the same goods: what the first has given up, the second keeps.
    const repeated = await readRepeated(tx, sql`${id}`)
    if (repeated.length)
      await takeOut(tx, id, new Map(repeated.map(([, soldId, pieces]) => [soldId, pieces])))
  }
}

/**
 * How many pieces of each sold line these returns have taken back too many. At most as many as the other returns hold: where
 * nobody else has taken them back, the sale was lowered meanwhile, and this return stands.
 */
const readRepeated = (tx: Tx, returns: SQL) =>
  tx.values<[devolucionId: string, soldId: string, pieces: number]>(sql`
    select line.movimiento_id, sold.id, min(${returnedQuantity(sql`sold.id`)} - sold.cantidad,
      ${returnedQuantity(sql`sold.id`)} - sum(line.cantidad)) as pieces
    from movimiento_productos line cross join movimiento_productos sold on sold.id = line.parent_id
    where line.movimiento_id in (${returns}) and line.is_deleted = 0 and sold.is_deleted = 0 and sold.cantidad > 0
    group by 1, 2 having round(pieces, 4) > 0`)

/** Takes pieces out of a return, with what was paid for them. `repeated` has how many, by the line that was sold. */
async function takeOut(tx: Tx, id: string, repeated: Map<string, number>) {
  const loaded = (await readDocument(tx, id))!
  const { movimiento } = loaded
  let [value, units] = [0, 0]
  const lines = loaded.lines.map((line) => {
    const taken = Math.min(line.cantidad, repeated.get(line.parentId ?? '') ?? 0)
    if (!taken) return line
    repeated.set(line.parentId!, repeated.get(line.parentId!)! - taken)
    value += taken * line.precioUnitario
    // The components of a kit come with it.
    if (!loaded.lines.some((kit) => isPartOf(line, kit))) units += taken
    return { ...line, cantidad: roundQuantity(line.cantidad - taken) }
  })
  // With nothing returned it would be no exchange any more: it stays, and the line that was sold is raised.
  if (!lines.some(({ parentId, cantidad }) => parentId && cantidad > 0)) return
  const costoTotal = sumMoney([movimiento.costoTotal, value])
  const refund = refundInfo(movimiento)
  // No more than was paid back before: the rest of the value has lowered the debt of a payment plan.
  const montoReembolsado = Math.min(refund.montoReembolsado, Math.max(0, -costoTotal))
  const { descontadoDeDeuda: deducted } = movimiento
  await updateDocument(tx, id, {
    loaded,
    lines: lines.filter(({ cantidad }) => cantidad > 0),
    costoTotal,
    unidadesTotales: roundQuantity(movimiento.unidadesTotales - units),
    estadoCompra: JSON.stringify({ ...refund, montoReembolsado }),
    // The return of the other phone takes the worth of these pieces off the debt.
    descontadoDeDeuda: deducted && Math.max(0, sumMoney([deducted, -value])),
    audit: { resumen: 'Devolución corregida: una parte ya se había registrado en otro dispositivo.' },
  })
}

/**
 * Takes no more off a debt for returned goods than they cost by now, where one phone has taken them back while another one
 * corrected their price. What was paid back for them in money stays as it is.
 */
export async function lowerReturnedPrices(tx: Tx) {
  // Either the return or the new price is still in this phone's outbox. By weight a piece may come back for parts of a cent more.
  const rows = await tx.values<[devolucionId: string, lineId: string, price: number]>(sql`
    with unsent as (select l.id, l.parent_id from outbox o cross join movimiento_productos l on l.id = o.id
        where o.tbl = 'movimiento_productos' and (o.cols = '*' or o.cols || ',' like '%,precio_unitario,%')),
      returned as (select id from unsent where parent_id <> ''
        union select back.id from unsent cross join movimiento_productos back on back.parent_id = unsent.id)
    select d.id, back.id, sold.precio_unitario
    from returned cross join movimiento_productos back on back.id = returned.id and back.is_deleted = 0
    cross join movimientos d on d.id = back.movimiento_id and d.is_deleted = 0 and d.descontado_de_deuda > 0
    cross join movimiento_productos sold on sold.id = back.parent_id
    where d.tipo_movimiento = ${DocumentType.devolucion}
      and (back.precio_unitario - sold.precio_unitario) * back.cantidad >= 0.01`)
  for (const [id, corrected] of groupBy(rows, ([devolucionId]) => devolucionId)) {
    const loaded = (await readDocument(tx, id))!
    const { costoTotal, descontadoDeDeuda } = loaded.movimiento
    const prices = new Map(corrected.map(([, lineId, price]) => [lineId, price]))
    const lines = loaded.lines.map((line) => ({
      ...line,
      precioUnitario: prices.get(line.id) ?? line.precioUnitario,
    }))
    const less = sumMoney(
      loaded.lines.map((line, index) => line.cantidad * (line.precioUnitario - lines[index]!.precioUnitario)),
    )
    if (less > descontadoDeDeuda!) continue
    await updateDocument(tx, id, {
      loaded,
      lines,
      costoTotal: sumMoney([costoTotal, less]),
      descontadoDeDeuda: sumMoney([descontadoDeDeuda!, -less]),
      audit: { resumen: 'Devolución corregida: el precio de la venta se corrigió en otro dispositivo.' },
    })
  }
}
