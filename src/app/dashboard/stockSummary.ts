import { sql } from 'drizzle-orm'
import { shortProducts } from '../../database/stock/runsLow'

/** How many products run low or are sold out, and the newest of them. */
export interface StockList {
  count: number
  newest: { id: string; nombre: string; stock: number }[]
}

type Row = [isOut: number, count: number, id: string, nombre: string, stock: number]

/** The products of a store that run low or are sold out, from the cached stock of the whole catalogue. */
export const queryStockSummary = (ownerId: string, tiendaId: string) => sql<Row[]>`
  with short as (${shortProducts(ownerId, tiendaId)}),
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
