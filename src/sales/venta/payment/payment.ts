import type { PaymentInstrument } from '../../../database/tables'
import { PAID_BY } from '../../../ledger/documents/methodName'
import { formatMoney, sumMoney, toCents } from '../../../lib/money'
import { isPaidNow, type Sale } from '../sale'

/** What is typed at the checkout and isn't stored in the sale itself. */
export interface Checkout {
  /** What the customer handed over. Nothing while the field is empty, NaN while it holds no number. */
  cashReceived?: number
  /** The first instalment of a plan, typed like the cash. */
  abonoInicialMonto?: number
  /** Nothing until somebody picks a day. */
  abonoFecha?: number
}

/** Amounts to offer as "cash received": the total in whole pesos, and what customers usually hand over for it. */
export function quickCashAmounts(total: number): number[] {
  const exact = Math.ceil(toCents(total) / 100)
  const notes = total <= 500 ? [500, 1000] : total <= 1000 ? [1000, 1500] : [Math.ceil(exact / 500) * 500]
  return [...new Set([exact, ...notes])]
}

export const isCash = (sale: Pick<Sale, 'metodoPago' | 'paymentInstrument'>) =>
  isPaidNow(sale) && sale.paymentInstrument === 'efectivo'

/** The change for the customer. Below 0 he has paid too little; undefined while no cash is typed, NaN while it is no number. */
export function changeOf(sale: Parameters<typeof isCash>[0], due: number, { cashReceived }: Checkout) {
  return isCash(sale) && cashReceived !== undefined ? sumMoney([cashReceived, -due]) : undefined
}

interface EditedPayment {
  /** What the stored sale has brought in, and how. */
  paid: number
  paidBy: PaymentInstrument
  due: number
  sale: Parameters<typeof isCash>[0]
}

/**
 * Says that what was paid before changes its kind, too, where the rest of an edited sale is paid in another way: a sale counts
 * as a whole by one kind of payment. Nothing where only the kind is corrected.
 */
export function noticeOfOtherKind({ paid, paidBy, due, sale }: EditedPayment): string | undefined {
  if (!paid || !due || !isPaidNow(sale) || sale.paymentInstrument === paidBy) return undefined
  const now = PAID_BY[sale.paymentInstrument]
  const instead = due > 0 ? 'haz una venta nueva' : 'haz una devolución'
  return `Los ${formatMoney(paid)} que ya se pagaron ${PAID_BY[paidBy]} también contarán como pagados ${now}. Si solo la diferencia va ${now}, ${instead}.`
}

/**
 * Tells where to enter the cash that changes hands for a corrected sale of another app: the till doesn't count those sales, and
 * would hold more or less than it expects.
 */
export function noticeOfImported({ due, sale }: Pick<EditedPayment, 'due' | 'sale'>): string | undefined {
  if (!due || !isCash(sale)) return undefined
  const [deed, place] = due > 0 ? ['cobras', 'Ingresar Dinero'] : ['devuelves', 'Retirar Dinero']
  return `La caja no cuenta esta venta, porque vino de otra aplicación. Si hoy ${deed} ${formatMoney(Math.abs(due))}, regístralo en «${place}».`
}
