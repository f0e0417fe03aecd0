import { type SQL, sql } from 'drizzle-orm'
import { selectIds } from '../query/selectIds'
import { DocumentType, PurchaseState } from '../tables'
import { countedAt, isMove, movedAt, signedQuantity } from './stockRule'

/** A line of a document that changed the stock or the average cost of a product. */
export type StockRow = [
  productoId: string,
  tiendaId: string,
  kind: 'moved' | 'counted' | 'purchase',
  movimientoId: string,
  /** When the goods moved or were counted. */
  at: number,
  /** The pieces that came, below 0 for those that left; for a count the pieces that were there. */
  cantidad: number,
  /** The date of the purchase, also if the goods haven't arrived yet; null on all other lines. */
  boughtAt: number | null,
  /** The quantity as it stands in the line, without a sign. */
  pieces: number,
  precioUnitario: number,
]

const { compra, comprobacion } = DocumentType
const isCount = sql`m.tipo_movimiento = ${comprobacion}`
const isPurchase = sql`m.tipo_movimiento = ${compra}`

/** All `StockRow`s of some products in all stores, unsorted. */
export const stockHistory = (productoIds: readonly string[]): SQL => sql`
  select l.producto_id, m.tienda_id, iif(${isCount}, 'counted', iif(${isPurchase}, 'purchase', 'moved')), m.id,
    iif(${isCount}, ${countedAt}, ${movedAt}), iif(${isCount}, l.cantidad, ${signedQuantity}),
    iif(${isPurchase} and m.estado_compra <> ${PurchaseState.cotizacion} and ifnull(l.parent_id, '') = '', m.fecha, null),
    l.cantidad, l.precio_unitario
  from (${selectIds([...productoIds])}) asked
  cross join movimiento_productos l on l.producto_id = asked.value and l.is_deleted = 0
  cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0 and (${isMove} or ${isCount})`
