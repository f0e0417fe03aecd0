import { sql } from 'drizzle-orm'
import { db } from '../../database'
import { queryConfiguracion } from '../../database/businessRecords'
import { AttributeKey, attributeOf, businessSettings, UNLIMITED_STOCK } from '../../database/tables'

/** How many products run low or are sold out, and the newest of them. */
export interface StockList {
  count: number
  newest: { id: string; nombre: string; stock: number }[]
}

type Row = [isOut: number, count: number, id: string, nombre: string, stock: number]

const ownOrInherited = (key: string) =>
  sql`ifnull(${attributeOf(sql`p.id`, key)}, ${attributeOf(sql`p.parent_id`, key)})`

/**
 * The products of a store that run low or are sold out, from the cached stock of the whole catalogue. Parents are left
 * out: their variants count.
 */
export const queryStockSummary = (ownerId: string, tiendaId: string) => sql<Row[]>`
  with general(minimum) as (select ifnull(
    (select stock_minimo_general from ${queryConfiguracion(db, ownerId)}),
    ${businessSettings().stockMinimoGeneral})),
  short as (
    select p.id, p.nombre, p.created_at, s.stock_actual as stock, s.stock_actual <= 0 as is_out
    from general cross join stock_por_tienda s join productos p on p.id = s.producto_id
    where s.tienda_id = ${tiendaId} and s.stock_actual < ${UNLIMITED_STOCK}
      and p.user_id = ${ownerId} and p.is_deleted = 0
      and (s.stock_actual <= 0
        or s.stock_actual <= ifnull((
            select case when trim(value) glob '[0-9.+-]*' then cast(value as real) end
            from (select ${attributeOf(sql`p.id`, AttributeKey.stockMinimo)} as value)), general.minimum)
          and ${ownOrInherited(AttributeKey.useStockMinimo)} is not 'false')
      and ${ownOrInherited(AttributeKey.stockIlimitado)} is not 'true'
      and not exists (select 1 from productos v where v.parent_id = p.id and v.is_deleted = 0)),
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
