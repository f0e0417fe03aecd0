import { type SQL, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { DocumentType, PAYMENT_PLANS } from '../../database/tables'
import { centsOf } from '../centsOf'
import { refundOf, saleOfReturn } from '../returns/returnQueries'
import { moneyIn } from '../shifts/moneyQueries'

const { venta, compra, devolucion } = DocumentType

/** Whose income, and of when: both ends belong to it. Instalments and returns count for the sale that they belong to. */
export interface IncomeScope {
  start: number | SQL
  end: number | SQL
  /** Without it all stores. */
  tiendaId?: string
  /** All ids by which sales may name who made them. */
  vendedorIds?: string[]
  withoutTaller?: boolean
}

/** `isTallerMovement` as a condition on the sales of a query, which may call their table by another name. */
export function whereTaller(table = 'movimientos'): SQL {
  const venta = sql.raw(table)
  const comments = ['*Taller Orden*', '*Taller #*']
  return sql`(ifnull(${venta}.orden_servicio_id, '') <> '' or ${venta}.tipo_movimiento in ('Taller', 'taller')
    or ${sql.join(
      comments.map((text) => sql`ifnull(${venta}.comentarios, '') glob ${text}`),
      sql` or `,
    )})`
}

/** Whether a record of a table is dated in a period: both ends belong to it. */
export function during(table: string, start: number | SQL, end: number | SQL): SQL {
  const record = sql.raw(table)
  return sql`${record}.fecha >= ${start} and ${record}.fecha <= ${end}`
}

/** What a record of `moneyIn` brought in. Of returns that is the refund, below 0, or what was paid in the exchange. */
export function received(table: string): SQL<number> {
  const record = sql.raw(table)
  return sql`iif(${record}.kind = ${devolucion} and ${record}.amount <= 0,
    -(select ${refundOf('d')} from movimientos d where d.id = ${record}.id), ${record}.amount)`
}

/**
 * Every store that ever had a document. Naming them lets SQLite find the days of each by its index. One that was closed
 * has no record any more, but what it earned stays earned.
 */
const everyStore = sql`(with recursive stores(id) as (select min(tienda_id) from movimientos union all
  select (select min(tienda_id) from movimientos where tienda_id > stores.id) from stores where stores.id > '')
  select id from stores)`

/** Whether a sale belongs to the store, the seller and the trade that are asked for. */
function whereSaleIn(
  { tiendaId, vendedorIds, withoutTaller }: Partial<IncomeScope>,
  table = 'movimientos',
): SQL {
  const venta = sql.raw(table)
  const store = tiendaId ? sql`= ${tiendaId}` : sql`in ${everyStore}`
  return sql`${venta}.tienda_id ${store}
    ${vendedorIds ? sql`and ${venta}.creado_por_id in (${selectIds(vendedorIds)})` : sql``}
    ${withoutTaller ? sql`and not ${whereTaller(table)}` : sql``}`
}

/**
 * The sale that a record of `moneyIn` stands for, where sales are counted: one that counts by its total, or a repair that
 * was paid when it was fetched, on the day of its first instalment.
 */
const soldWith = sql`case kind when ${venta} then id when 'Abono' then (
  select v.id from movimientos v where v.id = dinero.movimiento_id and v.metodo_pago not in ${[...PAYMENT_PLANS]}
    and dinero.id = (select f.id from abonos f where f.movimiento_id = v.id and f.is_deleted = 0
      order by f.fecha, f.id limit 1)) end`

/**
 * A query's `with`: the records by which customers brought in money or got it back, as `ingresos(id, kind, amount, venta)`.
 * Refunds are below 0; what was paid in an exchange is not. `venta` is what counts as a sale, once for each.
 */
export function incomeIn(scope: IncomeScope): SQL {
  const { start, end, vendedorIds, withoutTaller } = scope
  const ofSale =
    vendedorIds || withoutTaller
      ? sql`and (m.tipo_movimiento <> ${devolucion} and ${whereSaleIn(scope, 'm')} or m.tipo_movimiento = ${devolucion}
          and exists (select 1 from movimientos v where v.id = ${saleOfReturn(sql`m.id`)} and ${whereSaleIn(scope, 'v')}))`
      : sql``
  return sql`${moneyIn({
    documentos: sql`m.tipo_movimiento <> ${compra} and ${whereSaleIn({ tiendaId: scope.tiendaId }, 'm')}
      and ${during('m', start, end)} ${ofSale}`,
    abonos: sql`${whereSaleIn(scope, 'm')} and ${during('a', start, end)}`,
  })}, ingresos(id, kind, amount, venta) as (
    select id, kind, ${received('dinero')}, ${soldWith} from dinero)`
}

/** What customers paid, less what they got back. */
export async function readIncome(reader: Reader, scope: IncomeScope): Promise<number> {
  const [row] = await reader.values<[cents: number]>(
    sql`${incomeIn(scope)} select total(${centsOf(sql`amount`)}) from ingresos`,
  )
  return (row?.[0] ?? 0) / 100
}
