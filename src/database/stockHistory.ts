import { type SQL, sql } from 'drizzle-orm'
import { countedAt, isMove, listed, movedAt, signed } from './stockRule'
import { DocumentType, PurchaseState } from './tables'

export const StockEvent = { moved: 0, counted: 1, bought: 2 } as const

/** What happened to a product; `at` is when. */
export type StockRow = [
  productoId: string,
  event: (typeof StockEvent)[keyof typeof StockEvent],
  at: number,
  tiendaId: string,
  cantidad: number,
  precioUnitario: number,
  movimientoId: string,
]

const { compra, comprobacion } = DocumentType

/**
 * All that happened to some products in all stores, product by product in the order of time. What was bought is there when
 * it was ordered, with its price, and once more when it came.
 */
export const stockHistory = (productoIds: readonly string[]): SQL => sql`
  select l.producto_id, event.kind, case event.kind when ${StockEvent.moved} then ${movedAt}
      when ${StockEvent.counted} then ${countedAt} else m.fecha end as at,
    m.tienda_id, iif(event.kind = ${StockEvent.moved}, ${signed}, l.cantidad), l.precio_unitario, m.id
  from (${listed([...productoIds])}) asked
  cross join movimiento_productos l on l.producto_id = asked.value and l.is_deleted = 0
  cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0
  cross join (select column1 as kind from (values (${StockEvent.moved}), (${StockEvent.counted}), (${StockEvent.bought}))) event
    on case event.kind when ${StockEvent.moved} then ${isMove}
      when ${StockEvent.counted} then m.tipo_movimiento = ${comprobacion} and ${countedAt} > 0
      else m.tipo_movimiento = ${compra} and m.estado_compra <> ${PurchaseState.cotizacion}
        and ifnull(l.parent_id, '') = '' end
  -- A count finds all that moved until then. Each purchase of one moment has what those before it have brought.
  order by l.producto_id, at, case when m.tipo_movimiento = ${compra} then 2 else event.kind end,
    iif(m.tipo_movimiento = ${compra}, m.id, ''), event.kind desc, m.created_at, l.id desc`
