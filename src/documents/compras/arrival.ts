import { sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { cloudNow } from '../../database/cloudTime'
import { stockOfLines } from '../../database/stockRule'
import {
  DocumentType,
  formatDocumentNumber,
  isPaidFromCaja,
  type Movimiento,
  PurchaseState,
  UNLIMITED_STOCK,
} from '../../database/tables'
import { readShift } from '../../ledger/shifts/shifts'
import { Problem } from '../../lib/problems'
import { roundQuantity } from '../../lib/quantities'
import { saveCounts } from '../../products/saving/saveCounts'

/** What a purchase becomes. */
type Next = Pick<Movimiento, 'estadoCompra' | 'metodoPago'>

/** Its money, if the till paid it, was counted in a cut, or before the till was first opened. */
export const isOfEarlierShift = async (reader: Reader, { tiendaId, fecha }: Movimiento) =>
  fecha <= (await readShift(reader, tiendaId, cloudNow())).start

/** Ordered goods are there. */
export const arrives = (before: Movimiento, after: Next) =>
  before.estadoCompra !== PurchaseState.completado && after.estadoCompra === PurchaseState.completado

/**
 * Whether a purchase gets the date of its save: when a quotation becomes one, and when ordered goods arrive. Dated
 * earlier they would fall behind a stock check made since, and never be in stock. What the till of an earlier shift has
 * paid stays there.
 */
export function isDatedAnew(before: Movimiento, after: Next, isOfEarlierShift: boolean): boolean {
  if (before.estadoCompra === PurchaseState.cotizacion) return after.estadoCompra !== PurchaseState.cotizacion
  const isPaid = isOfEarlierShift && isPaidFromCaja(before) && isPaidFromCaja(after)
  return arrives(before, after) && !isPaid
}

/** The till of today can't pay in a shift that is over. */
export async function requireOpenTill(reader: Reader, before: Movimiento, after: Movimiento) {
  const isQuote = [before, after].some(({ estadoCompra }) => estadoCompra === PurchaseState.cotizacion)
  if (isQuote || isPaidFromCaja(before) || !isPaidFromCaja(after)) return
  if (await isOfEarlierShift(reader, after)) {
    throw new Problem(
      'Esta compra es de un turno anterior. Si hoy sale dinero de la caja para pagarla, regístralo en "Caja".',
    )
  }
}

/** What was counted in the store of a purchase since its date: its own lines no longer change that stock. */
export const readCountedSince = (reader: Reader, { id, tiendaId, fecha }: Movimiento) =>
  reader.values<[productoId: string, cantidad: number, precio: number]>(sql`
    select l.producto_id, sum(l.cantidad), ifnull(p.precio_compra_promedio, 0)
    from movimiento_productos l join productos p on p.id = l.producto_id
    where l.movimiento_id = ${id} and l.is_deleted = 0 and p.is_kit is not 1 and exists (
      select 1 from movimiento_productos counted join movimientos m on m.id = counted.movimiento_id
      where counted.producto_id = l.producto_id and counted.is_deleted = 0 and m.is_deleted = 0
        and m.tipo_movimiento = ${DocumentType.comprobacion} and m.tienda_id = ${tiendaId} and m.fecha >= ${fecha})
    group by l.producto_id`)

/** Goods that arrive with an old date: where they were counted since, the stock is what is there and what came in. */
export async function countArrivals(tx: Tx, compra: Movimiento): Promise<void> {
  const { tiendaId } = compra
  const arrived = await readCountedSince(tx, compra)
  const stock = await tx.values<[productoId: string, tiendaId: string, stock: number]>(
    stockOfLines(
      arrived.map(([productoId]) => productoId),
      { tiendaId },
    ),
  )
  const left = new Map(stock.map(([productoId, , stock]) => [productoId, stock]))
  await saveCounts(
    tx,
    `Llegada de la compra ${formatDocumentNumber(compra)}`,
    arrived.flatMap(([productoId, cantidad, precioUnitario]) => {
      const before = left.get(productoId) ?? 0
      if (before >= UNLIMITED_STOCK) return []
      return { productoId, tiendaId, cantidad: roundQuantity(before + cantidad), before, precioUnitario }
    }),
  )
}
