import { type SQL, sql } from 'drizzle-orm'
import { ReturnLineKind } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { costOfLines } from '../periods/lineCost'
import { refundedOn, returnsOf } from '../returns/returnQueries'

/** What a repair brings the shop for its work: what it earns without what its parts have cost. It is never below 0. */
export const repairProfit = (income: number, costOfParts: number): number =>
  Math.max(0, sumMoney([income, -costOfParts]))

const { cambio, defectuoso } = ReturnLineKind

/**
 * What the parts of a repair have cost the shop, what the customer got back for those that he returned, and what he paid where
 * he took better ones for them.
 */
export type MoneyOfParts = [cost: number, refunded: number, paid: number]

/** A query whose one row is the `MoneyOfParts` of a repair's sale. What is on the shelf again costs nothing. */
export function queryMoneyOfParts(ventaId: string): SQL<MoneyOfParts[]> {
  const venta = sql`${ventaId}`
  const factor = sql`case l.nombre_manual when ${cambio} then 1 when ${defectuoso} then 0 else -1 end`
  return sql`select ${costOfLines(venta)} + ${costOfLines(returnsOf(venta), factor)}, ${refundedOn(venta)},
    (select total(max(0, d.costo_total)) from movimientos d where d.id in (${returnsOf(venta)}))`
}
