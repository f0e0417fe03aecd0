import type { PromocionConfig } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { shareMoney, sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import { type Line, piecesOf } from './evaluatePromotion'

/**
 * How much promotions take off each line of a cart: a return refunds what was really paid for its goods. Each promotion is
 * shared out by price among the pieces that were bought for it and those that were given for less. Pieces that are alike get the
 * same, also where a corrected sale has them on two lines.
 */
export function promotionParts(
  cart: readonly Line[],
  taken: readonly { rule: PromocionConfig; amount: number }[],
): number[] {
  const kindOf = ({ product, price }: Line) => JSON.stringify([product?.id, price])
  const alike = groupBy(cart, kindOf)
  return taken.reduce<number[]>(
    (parts, { rule, amount }) => {
      const { bought, given } = piecesOf(rule, cart)
      const worths = cart.map((line) => {
        const lines = alike.get(kindOf(line))!
        const pieces = sumQuantities(lines.map((one) => (bought.get(one) ?? 0) + (given.get(one) ?? 0)))
        const quantity = sumQuantities(lines.map((one) => one.quantity))
        return line.price * line.quantity * Math.min(1, pieces / (quantity || 1))
      })
      const shares = shareMoney(amount, worths)
      return parts.map((part, index) => sumMoney([part, shares[index]!]))
    },
    cart.map(() => 0),
  )
}
