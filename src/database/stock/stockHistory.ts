import { type SQL, sql } from 'drizzle-orm'
import { selectIds } from '../query/selectIds'
import { DocumentType, PurchaseState } from '../tables'
import { countedAt, isMove, movedAt, signedQuantity } from './stockRule'

/** A line of a product as it changed the stock, or the cost, of the product. */
export type StockRow = [
  productoId: string,
  tiendaId: string,
  kind: 'moved' | 'counted' | 'purchase',
  movimientoId: string,
  /** When its goods moved, or were counted. */
  at: number,
  /** How many came, or below 0 went; of a count how many there were. */
  cantidad: number,
  /** When they were bought at their price, even if they haven't come; nothing on all other lines. */
  boughtAt: number | null,
  pieces: number,
  precioUnitario: number,
]

const { compra, comprobacion } = DocumentType
const isCount = sql`m.tipo_movimiento = ${comprobacion}`
const isPurchase = sql`m.tipo_movimiento = ${compra}`

/** All that ever happened to some products in all stores, in no order. */
export const stockHistory = (productoIds: readonly string[]): SQL => sql`
  select l.producto_id, m.tienda_id, iif(${isCount}, 'counted', iif(${isPurchase}, 'purchase', 'moved')), m.id,
    iif(${isCount}, ${countedAt}, ${movedAt}), iif(${isCount}, l.cantidad, ${signedQuantity}),
    iif(${isPurchase} and m.estado_compra <> ${PurchaseState.cotizacion} and ifnull(l.parent_id, '') = '', m.fecha, null),
    l.cantidad, l.precio_unitario
  from (${selectIds([...productoIds])}) asked
  cross join movimiento_productos l on l.producto_id = asked.value and l.is_deleted = 0
  cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0 and (${isMove} or ${isCount})`
