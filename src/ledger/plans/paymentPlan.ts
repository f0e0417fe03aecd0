import { isPaymentPlan, type Movimiento } from '../../database/tables'
import { fromCents, plainMoney, sumMoney, toCents } from '../../lib/money'

/** The sums from which `balanceOf` works out what is owed for a sale. */
export interface PlanRecords extends Pick<Movimiento, 'tipoMovimiento' | 'metodoPago'> {
  total: number
  /** The sum of its instalments. */
  paid: number
  /** What returned goods were worth, less what was paid back for them in money: it comes off the debt. */
  returned: number
  /**
   * How much of that came off the debt when the goods were returned. The shop may have kept the rest, if it paid back less
   * than it could.
   */
  deducted: number
  /** The sale was cancelled, or its repair order. */
  isCancelled: boolean
}

export interface PlanBalance {
  /** Below 0 when the customer has paid more than the sale costs by now. */
  owed: number
  /** What its returns have taken off the debt: total, less what was paid, less this, is owed. */
  returned: number
  estado: 'Pendiente' | 'Pagado' | 'Cancelado'
  /** Whether it takes instalments. */
  isOpen: boolean
}

/**
 * What is owed on a payment plan, compared in whole cents. Nothing is owed for a cancelled sale, or for one that was
 * paid at once. What a return has taken off the debt stays the customer's when the sale is corrected, or was paid on another
 * phone: he gets it back. Goods that he never paid bring him no money.
 */
export function balanceOf(plan: PlanRecords): PlanBalance {
  if (plan.isCancelled) return { owed: 0, returned: 0, estado: 'Cancelado', isOpen: false }
  if (!isPaymentPlan(plan)) return { owed: 0, returned: 0, estado: 'Pagado', isOpen: false }
  const total = toCents(plan.total)
  const unpaid = total - toCents(plan.paid)
  const deducted = Math.min(toCents(plan.deducted), total)
  const returned = Math.max(0, deducted, Math.min(toCents(plan.returned), unpaid))
  const owed = unpaid - returned
  const isOpen = owed > 0
  return {
    owed: fromCents(owed),
    returned: fromCents(returned),
    estado: isOpen ? 'Pendiente' : 'Pagado',
    isOpen,
  }
}

/**
 * What a stored sale has already brought in when it is edited, and what is still to be paid for it: below 0 the
 * customer gets it back. A sale that becomes a payment plan begins without any payment.
 */
export function balanceOfEdit(
  stored: PlanRecords,
  edited: { total: number; isPlan: boolean },
): { paid: number; due: number } {
  const { total, isPlan } = edited
  if (isPaymentPlan(stored) !== isPlan) return { paid: 0, due: total }
  return isPlan
    ? { paid: stored.paid, due: balanceOf({ ...stored, total }).owed }
    : { paid: stored.total, due: sumMoney([total, -stored.total]) }
}

/** What a customer owes on all these plans. What he paid too much on one doesn't pay another. */
export const totalOwed = (plans: PlanRecords[]): number =>
  sumMoney(plans.map((plan) => Math.max(0, balanceOf(plan).owed)))

interface PlanProblem {
  title: string
  message: string
  /** Below the field, while the amount is typed. */
  hint?: string
}

/** Why a plan takes no instalments, as the user reads it; nothing when it does. */
export function problemOfPlan({
  estado,
  isOpen,
}: Pick<PlanBalance, 'estado' | 'isOpen'>): PlanProblem | undefined {
  if (isOpen) return undefined
  return estado === 'Cancelado'
    ? {
        title: 'Plan cancelado',
        message: 'No se pueden registrar abonos en un plan de pago cancelado.',
      }
    : { title: 'Plan liquidado', message: 'Este plan ya ha sido liquidado en su totalidad.' }
}

/** Why a plan can't take this instalment; nothing when it can. */
export function problemOfAbono(
  monto: number | undefined,
  balance: Omit<PlanBalance, 'returned'>,
): PlanProblem | undefined {
  if (!monto || toCents(monto) <= 0) {
    return { title: 'Error', message: 'Por favor, introduce un monto válido.' }
  }
  const owed = plainMoney(balance.owed)
  return (
    problemOfPlan(balance) ??
    (toCents(monto) > toCents(balance.owed)
      ? {
          title: 'Monto excedido',
          message: `El monto a abonar (${plainMoney(monto)}) no puede superar el saldo pendiente (${owed}) ni el precio establecido.`,
          hint: `El abono no puede superar el saldo pendiente (${owed})`,
        }
      : undefined)
  )
}

/** Why a first payment, made together with the sale, can't be taken; nothing when it can. */
export const problemOfFirstAbono = (monto: number | undefined, total: number) =>
  problemOfAbono(monto, { owed: total, estado: 'Pendiente', isOpen: true })
