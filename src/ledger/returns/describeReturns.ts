import type { OrdenServicio } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { balanceOf, type PlanRecords } from '../plans/paymentPlan'
import { paidBackOf } from '../repairs/cancellationNote'

interface Returns {
  /** What came back was worth this: it came off the debt, or was paid back. */
  devuelto: number
  /** What the customer got back in money. */
  reembolso: number
}

/**
 * The returns of a sale as its customer reads them. What was bought, less what came back and what was paid, plus what was paid
 * back, is what he owes. A cancelled sale owes nothing: there only what was paid back is named. `refunded` is `refundedOn`
 * the sale, and `orden` its repair.
 */
export function describeReturns(plan: PlanRecords, refunded: number, orden?: OrdenServicio | null): Returns {
  if (plan.isCancelled) return { devuelto: 0, reembolso: orden ? paidBackOf(orden, refunded) : refunded }
  return { devuelto: sumMoney([balanceOf(plan).returned, refunded]), reembolso: refunded }
}
