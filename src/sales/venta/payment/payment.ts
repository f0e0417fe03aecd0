import { sumMoney, toCents } from '../../../lib/money'
import { isPaidNow, type Sale } from '../sale'

/** What is typed at the checkout besides the sale itself. It belongs to no record yet. */
export interface Checkout {
  /** What the customer handed over. Nothing while the field is empty, NaN while it holds no number. */
  cashReceived?: number
  /** The first instalment of a plan, typed like the cash. */
  abonoInicialMonto?: number
  /** Nothing until somebody picks a day. */
  abonoFecha?: number
}

/** The notes that customers pay such a total with, and the total itself in whole pesos. */
export function quickCashAmounts(total: number): number[] {
  const exact = Math.ceil(toCents(total) / 100)
  const notes = total <= 500 ? [500, 1000] : total <= 1000 ? [1000, 1500] : [Math.ceil(exact / 500) * 500]
  return [...new Set([exact, ...notes])]
}

export const isCash = (sale: Pick<Sale, 'metodoPago' | 'paymentInstrument'>) =>
  isPaidNow(sale) && sale.paymentInstrument === 'efectivo'

/** What goes back to the customer; below 0 it is missing. Nothing where no cash was typed. */
export function changeOf(sale: Parameters<typeof isCash>[0], total: number, { cashReceived }: Checkout) {
  return isCash(sale) && cashReceived !== undefined ? sumMoney([cashReceived, -total]) : undefined
}
