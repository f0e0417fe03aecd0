import { type SQL, sql } from 'drizzle-orm'
import { selectIds } from '../../database/query/selectIds'
import { DocumentType, PAYMENT_PLANS } from '../../database/tables'
import { refundOf, saleOfReturn } from '../returns/returnQueries'
import { moneyIn, storeOfAbono } from '../shifts/moneyQueries'

const { venta, compra, devolucion } = DocumentType

/** Which sales count, and in which period. Instalments and returns count with the store and seller of their sale. */
export interface IncomeScope {
  /** The first and the last moment of the period. */
  start: number | SQL
  end: number | SQL
  /** Missing: all stores. */
  tiendaId?: string
  /** Only sales made by one of these ids, see `idsOfSeller`. */
  vendedorIds?: string[]
  /** Leaves out repairs, with their instalments and returned parts. */
  withoutTaller?: boolean
}

/** `isTallerMovement` as an SQL condition. `table` is the name that the query gives to `movimientos`. */
export function whereTaller(table = 'movimientos'): SQL {
  const venta = sql.raw(table)
  const comments = ['*Taller Orden*', '*Taller #*']
  return sql`(ifnull(${venta}.orden_servicio_id, '') <> '' or ${venta}.tipo_movimiento in ('Taller', 'taller')
    or ${sql.join(
      comments.map((text) => sql`ifnull(${venta}.comentarios, '') glob ${text}`),
      sql` or `,
    )})`
}

/** An SQL condition: the record is dated from `start` up to and including `end`. */
export function during(table: string, start: number | SQL, end: number | SQL): SQL {
  const record = sql.raw(table)
  return sql`${record}.fecha >= ${start} and ${record}.fecha <= ${end}`
}

/** The money that a record of `moneyIn` brought in: for a return minus its refund, for an exchange what was paid. */
export function received(table: string): SQL<number> {
  const record = sql.raw(table)
  return sql`iif(${record}.kind = ${devolucion} and ${record}.amount <= 0,
    -(select ${refundOf('d')} from movimientos d where d.id = ${record}.id), ${record}.amount)`
}

/**
 * A select of all stores that ever had a document, closed ones too: their income still counts. With the ids SQLite can
 * use the index of store and date.
 */
const everyStore = sql`(with recursive stores(id) as (select min(tienda_id) from movimientos union all
  select (select min(tienda_id) from movimientos where tienda_id > stores.id) from stores where stores.id > '')
  select id from stores)`

/** An SQL condition: the document is of the store in `scope`. */
const whereStore = ({ tiendaId }: IncomeScope, table: string): SQL =>
  sql`${sql.raw(table)}.tienda_id ${tiendaId ? sql`= ${tiendaId}` : sql`in ${everyStore}`}`

/** An SQL condition: the sale is of the seller in `scope`, and no repair if those are left out. */
function whereSoldBy({ vendedorIds, withoutTaller }: IncomeScope, table: string): SQL {
  const venta = sql.raw(table)
  return sql`true
    ${vendedorIds ? sql`and ${venta}.creado_por_id in (${selectIds(vendedorIds)})` : sql``}
    ${withoutTaller ? sql`and not ${whereTaller(table)}` : sql``}`
}

/**
 * The id of the sale that is counted with a record of `moneyIn`, else null. A sale that counts by its total is counted
 * with itself, a repair whose sale has taken a method with its first instalment.
 */
const countedSale = sql`case kind when ${venta} then id when 'Abono' then (
  select v.id from movimientos v where v.id = dinero.movimiento_id and v.metodo_pago not in ${[...PAYMENT_PLANS]}
    and dinero.id = (select f.id from abonos f where f.movimiento_id = v.id and f.monto > 0 and f.is_deleted = 0
      order by f.fecha, f.id limit 1)) end`

/**
 * The beginning of a query (`with …`) that defines the table `ingresos(id, kind, amount, venta)`: money that customers
 * paid or, below 0, got back. `venta` is the id of a sale in exactly one of its records, so counting it counts the
 * sales.
 */
export function incomeIn(scope: IncomeScope): SQL {
  const { start, end, tiendaId, vendedorIds, withoutTaller } = scope
  const ofSale =
    vendedorIds || withoutTaller
      ? sql`and (m.tipo_movimiento <> ${devolucion} and ${whereSoldBy(scope, 'm')} or m.tipo_movimiento = ${devolucion}
          and exists (select 1 from movimientos v where v.id = ${saleOfReturn(sql`m.id`)} and ${whereStore(scope, 'v')}
            and ${whereSoldBy(scope, 'v')}))`
      : sql``
  return sql`${moneyIn({
    documentos: sql`m.tipo_movimiento <> ${compra} and ${whereStore(scope, 'm')}
      and ${during('m', start, end)} ${ofSale}`,
    abonos: sql`${during('a', start, end)} and ${whereSoldBy(scope, 'm')}
      ${tiendaId ? sql`and ${storeOfAbono()} = ${tiendaId}` : sql``}`,
  })}, ingresos(id, kind, amount, venta) as (
    select id, kind, ${received('dinero')}, ${countedSale} from dinero)`
}
