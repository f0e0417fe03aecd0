import type { PromocionConfig } from '../../database/tables'
import { fromCents, roundMoney, toCents } from '../../lib/money'
import { type Line, piecesOf } from './evaluatePromotion'

/**
 * How much promotions take off each line of a cart: a return refunds what was really paid for its goods. Each promotion is
 * shared out by price among the pieces that were bought for it and those that were given for less.
 */
export function promotionParts(
  cart: readonly Line[],
  taken: readonly { rule: PromocionConfig; amount: number }[],
): number[] {
  const parts = cart.map(() => 0)
  for (const { rule, amount } of taken) {
    const { bought, given } = piecesOf(rule, cart)
    const worths = cart.map(
      (line) => line.price * Math.min(line.quantity, (bought.get(line) ?? 0) + (given.get(line) ?? 0)),
    )
    let [centsLeft, worthLeft] = [toCents(amount), worths.reduce((sum, worth) => sum + worth, 0)]
    worths.forEach((worth, index) => {
      if (worth <= 0) return
      const cents = Math.round((centsLeft * worth) / worthLeft)
      parts[index] = roundMoney(parts[index]! + fromCents(cents))
      centsLeft -= cents
      worthLeft -= worth
    })
  }
  return parts
}
