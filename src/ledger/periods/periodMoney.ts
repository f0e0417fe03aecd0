import { sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { DocumentType, movimientos, ReturnLineKind } from '../../database/tables'
import { roundMoney } from '../../lib/money'
import { centsOf } from '../centsOf'
import { whereCountsByAbonos } from '../countsByAbonos'
import { balanceOf } from '../plans/paymentPlan'
import { planRecords } from '../plans/planQueries'
import { refundedOn, returnsOf, saleOfReturn } from '../returns/returnQueries'
import { moneyIn, storeOfAbono } from '../shifts/moneyQueries'
import { freeRepairs, whereGivenAway } from './freeRepairs'
import { during, received } from './income'
import { costOfLines } from './lineCost'

const { venta, compra, devolucion } = DocumentType
const { cambio, defectuoso } = ReturnLineKind

/** What a store earned and spent in a period. */
export interface PeriodMoney {
  /** What sales brought in, by their total or by their instalments, less what was paid back on payment plans. */
  ventas: number
  /** How many sales and instalments that was. */
  transacciones: number
  costoVentas: number
  /** What customers paid in exchanges, less what was paid back on other sales. */
  devoluciones: number
  /** Below 0 when more came back on the shelf than was handed out. */
  costoDevoluciones: number
  /** Purchases, ordered or received. They are only shown: `costoVentas` holds the cost of what was sold. */
  compras: number
  gastos: number
}

/** Periods without gaps: each lasts until the next one starts, the last up to and including `end`. */
export interface Periods {
  tiendaId: string
  starts: readonly number[]
  end: number
}

type Row = [period: number, kind: string, plan: string, amount: number, count: number, cost: number]

/**
 * By what the cost of a line is multiplied. 1: it counts. -1: it is taken off, because the goods are back on the shelf.
 * 0: it doesn't count here, because they were broken, or because the payments of a plan carry the cost
 * (`readCostShares`). On a plan only broken goods count, on the day of their return.
 */
const costFactor = sql`case when dated.kind = ${venta} then 1 when l.nombre_manual = ${cambio} then dated.plan = ''
  when l.nombre_manual = ${defectuoso} then dated.plan <> '' else -(dated.plan = '') end`

/** The money of each period, read in one query. */
export async function readPeriods(
  reader: Reader,
  { tiendaId, starts, end }: Periods,
): Promise<PeriodMoney[]> {
  const inPeriods = (table: string) => during(table, starts[0]!, end)
  const inStore = (table: string) => sql`${sql.raw(table)}.tienda_id = ${tiendaId} and ${inPeriods(table)}`
  const period = sql.join(
    starts.slice(1).map((start) => sql`(fecha >= ${start})`),
    sql` + `,
  )
  const rows = await reader.values<Row>(sql`${moneyIn({
    documentos: inStore('m'),
    abonos: sql`${inPeriods('a')} and ${storeOfAbono()} = ${tiendaId}`,
    gastos: inStore('g'),
  })}, 
  gratis as materialized (${freeRepairs(tiendaId)}
    union all select m.id, m.fecha from movimientos m
      where ${inStore('m')} and m.tipo_movimiento = ${venta} and m.is_deleted = 0 and ${whereGivenAway('m')}),
  dated as materialized (
    select ${starts.length > 1 ? period : sql`0`} as period, dinero.*,
      case kind when 'Abono' then movimiento_id when ${devolucion} then ifnull((select v.id from movimientos v
        where v.id = ${saleOfReturn(sql`dinero.id`)} and ${whereCountsByAbonos('v')}
          and not ${whereGivenAway('v')}), '') else '' end as plan
    from dinero),
  counted as (
    select period, case when kind = 'Abono' and amount < 0 then 'reembolso' when kind <> ${devolucion} then kind
        when amount > 0 then 'cambio' else 'reembolso' end as kind,
      plan,
      ${received('dated')} as amount,
      iif(kind in (${venta}, ${devolucion}) and id not in (select id from gratis),
        ${costOfLines(sql`dated.id`, costFactor)}, 0) as cost
    from dated
    union all
    select ${starts.length > 1 ? period : sql`0`}, 'gratis', '', 0, ${costOfLines(sql`gratis.id`)}
    from gratis where ${inPeriods('gratis')})
  select period, kind, plan, total(${centsOf(sql`amount`)}) / 100, count(*), total(cost)
  from counted group by period, kind, plan`)
  const shares = await readCostShares(reader, [...new Set(rows.map(([, , plan]) => plan).filter(Boolean))])
  return starts.map((_, index) =>
    toPeriodMoney(
      rows.filter(([period]) => period === index),
      shares,
    ),
  )
}

function toPeriodMoney(rows: Row[], shares: Map<string, number>): PeriodMoney {
  const money = { ventas: 0, costoVentas: 0, devoluciones: 0, costoDevoluciones: 0, compras: 0, gastos: 0 }
  let transacciones = 0
  for (const [, kind, plan, amount, count, cost] of rows) {
    if (kind === compra) money.compras += amount
    else if (kind === 'Gasto') money.gastos += amount
    else if (kind === 'gratis') money.costoVentas += cost
    else {
      const isSale = kind === venta || kind === 'Abono'
      if (isSale) transacciones += count
      // What a customer pays in an exchange counts there, also when the sale is on a payment plan.
      const isOfSales = isSale || (plan !== '' && kind !== 'cambio')
      money[isOfSales ? 'ventas' : 'devoluciones'] += amount
      const carried = isOfSales ? amount * (shares.get(plan) ?? 0) : 0
      money[isSale || plan ? 'costoVentas' : 'costoDevoluciones'] += cost + carried
    }
  }
  return {
    transacciones,
    ventas: roundMoney(money.ventas),
    costoVentas: roundMoney(money.costoVentas),
    devoluciones: roundMoney(money.devoluciones),
    costoDevoluciones: roundMoney(money.costoDevoluciones),
    compras: roundMoney(money.compras),
    gastos: roundMoney(money.gastos),
  }
}

/**
 * For each payment plan the cost that comes with one peso paid: the cost of the goods that the customer keeps, divided
 * by all that he pays for them. Pesos that are paid back take the same cost off again.
 */
async function readCostShares(reader: Reader, ids: string[]): Promise<Map<string, number>> {
  if (!ids.length) return new Map()
  const { id } = movimientos
  const plans = await reader
    .select({
      id,
      ...planRecords,
      refunded: refundedOn(sql`"movimientos"."id"`),
      kept: sql<number>`${costOfLines(sql`"movimientos"."id"`)} + ${costOfLines(
        returnsOf(sql`"movimientos"."id"`),
        sql`iif(l.nombre_manual = ${cambio}, 1, -1)`,
      )}`,
    })
    .from(movimientos)
    .where(sql`${id} in (${selectIds(ids)})`)
  return new Map(
    plans.map(({ id, refunded, kept, ...plan }) => {
      const price = plan.paid - refunded + Math.max(0, balanceOf(plan).owed)
      return [id, price > 0 ? kept / price : 0]
    }),
  )
}
