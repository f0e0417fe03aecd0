import { sql } from 'drizzle-orm'
import { AttributeKey, UNLIMITED_STOCK } from '../../database/tables'
import { generalMinimum, hasVariants, minimumOr, ownOrInherited } from '../../inventory/lowStock'

/** How many products run low or are sold out, and the newest of them. */
export interface StockList {
  count: number
  newest: { id: string; nombre: string; stock: number }[]
}

type Row = [isOut: number, count: number, id: string, nombre: string, stock: number]

/**
 * The products of a store that run low or are sold out, from the cached stock of the whole catalogue. Parents are left
 * out: their variants count.
 */
export const queryStockSummary = (ownerId: string, tiendaId: string) => sql<Row[]>`
  with general(minimum) as (select ${generalMinimum(ownerId)}),
  short as (
    select p.id, p.nombre, p.created_at, s.stock_actual as stock, s.stock_actual <= 0 as is_out
    from general cross join stock_por_tienda s join productos p on p.id = s.producto_id
    where s.tienda_id = ${tiendaId} and s.stock_actual < ${UNLIMITED_STOCK}
      and p.user_id = ${ownerId} and p.is_deleted = 0
      and (s.stock_actual <= 0
        or s.stock_actual <= ${minimumOr(sql`general.minimum`)}
          and ${ownOrInherited(AttributeKey.useStockMinimo)} is not 'false')
      and ${ownOrInherited(AttributeKey.stockIlimitado)} is not 'true'
      and not ${hasVariants}),
  listed as (
    select *, count(*) over (partition by is_out) as total,
      row_number() over (partition by is_out order by created_at desc) as place from short)
  select is_out, total, id, nombre, stock from listed where place <= 3 order by place`

export function toStockLists(rows: Row[]): { low: StockList; out: StockList } {
  const list = (wanted: boolean): StockList => {
    const own = rows.filter(([isOut]) => Boolean(isOut) === wanted)
    return { count: own[0]?.[1] ?? 0, newest: own.map(([, , id, nombre, stock]) => ({ id, nombre, stock })) }
  }
  return { low: list(false), out: list(true) }
}
