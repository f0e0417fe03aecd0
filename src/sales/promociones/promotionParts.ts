import type { PromocionConfig } from '../../database/tables'
import { shareMoney, sumMoney } from '../../lib/money'
import { type Line, piecesOf } from './evaluatePromotion'

/**
 * How much promotions take off each line of a cart: a return refunds what was really paid for its goods. Each promotion is
 * shared out by price among the pieces that were bought for it and those that were given for less.
 */
export function promotionParts(
  cart: readonly Line[],
  taken: readonly { rule: PromocionConfig; amount: number }[],
): number[] {
  return taken.reduce<number[]>(
    (parts, { rule, amount }) => {
      const { bought, given } = piecesOf(rule, cart)
      const worths = cart.map(
        (line) => line.price * Math.min(line.quantity, (bought.get(line) ?? 0) + (given.get(line) ?? 0)),
      )
      const shares = shareMoney(amount, worths)
      return parts.map((part, index) => sumMoney([part, shares[index]!]))
    },
    cart.map(() => 0),
  )
}
