import { type SQL, sql } from 'drizzle-orm'
import { selectIds } from '../query/selectIds'
import { DocumentType, UNLIMITED_STOCK } from '../tables'
import { countedAt, isMove, movedAt, signedQuantity } from './stockRule'

const isCount = sql`m.tipo_movimiento = ${DocumentType.comprobacion}`

/**
 * SQL for the counts of some products that hold another `esperado` than they should by all that is known now, as a select
 * of `id`, `movimiento_id` and `expected`. Expected is what the count before had found, and what came and went in
 * between. A count from a time when the stock was unlimited stays as it is: nothing was missing.
 */
export const wrongExpectations = (productoIds: readonly string[]): SQL => sql`
  with event as (
    select l.id, l.movimiento_id, l.producto_id, m.tienda_id, ${isCount} as is_count, m.created_at, l.esperado,
      iif(${isCount}, ${countedAt}, ${movedAt}) as moment, iif(${isCount}, l.cantidad, ${signedQuantity}) as cantidad
    from (${selectIds(productoIds)}) asked
    cross join movimiento_productos l on l.producto_id = asked.value and l.is_deleted = 0
    cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0 and (${isMove} or ${isCount})),
  summed as (
    select *, sum(iif(is_count, 0, cantidad)) over (
      partition by producto_id, tienda_id order by moment, is_count, created_at, id desc
      rows unbounded preceding) as moved
    from event where moment > 0 or not is_count),
  counted as (
    select *, round(moved - lag(moved, 1, 0) over before + lag(cantidad, 1, 0) over before, 6) as expected
    from summed where is_count
    window before as (partition by producto_id, tienda_id order by moment, created_at, id desc))
  select id, movimiento_id, expected from counted where esperado <> expected and esperado < ${UNLIMITED_STOCK}`
