import type { SaleCartItem } from '../../cart/saleCart'
import { cloudNow } from '../../database/cloudTime'
import {
  condTargets,
  daysOfWeek,
  type PromocionConfig,
  rewardTargets,
  specificClientIds,
} from '../../database/tables'
import { roundMoney } from '../../lib/money'

type Line = Pick<SaleCartItem, 'product' | 'price' | 'quantity'>

/**
 * The money that a promotion takes off a cart; 0 where it doesn't apply. Where goods and rewards are of one group, each
 * whole group of them, from the dearest down, gives its cheapest ones for less. Otherwise the cheapest rewards in the cart
 * are given.
 */
export function evaluatePromotion(
  rule: PromocionConfig,
  cart: readonly Line[],
  clienteId: string | null | undefined,
  /** A sale of another day has the promotions of that day. */
  moment: number = cloudNow(),
): number {
  if (!isOffered(rule, clienteId, moment)) return 0
  const needed = atLeastOne(rule.condQty)
  const given = atLeastOne(rule.rewardQty)
  const conditions = condTargets(rule)
  const rewards = rewardTargets(rule)
  const bought = cart.filter(isOneOf(rule.condType, conditions))
  const units = countUnits(bought)

  if (rule.condType === rule.rewardType && overlap(conditions, rewards)) {
    const size = needed + given
    const grouped = units - (units % size)
    return benefit(
      rule,
      [...bought].sort((a, b) => b.price - a.price),
      (first) => {
        const place = Math.min(first, grouped)
        return Math.floor(place / size) * given + Math.max(0, (place % size) - needed)
      },
    )
  }
  const most = Math.floor(units / needed) * given
  const rewarded = cart.filter(isOneOf(rule.rewardType, rewards)).sort((a, b) => a.price - b.price)
  return benefit(rule, rewarded, (first) => Math.min(first, most))
}

/** Editors have stored an entry of this name, which is no customer's id. */
export const PLACEHOLDER = '_temp_placeholder_'

function isOffered(rule: PromocionConfig, clienteId: string | null | undefined, moment: number): boolean {
  const { limitedDates, startDate, endDate, limitToRegisteredClients, limitDaysOfWeek } = rule
  if (limitedDates && startDate && moment < new Date(startDate).setHours(0, 0, 0, 0)) return false
  if (limitedDates && endDate && moment > new Date(endDate).setHours(23, 59, 59, 999)) return false
  if (limitToRegisteredClients) {
    const chosen = specificClientIds(rule).filter((id) => id !== PLACEHOLDER)
    if (!clienteId || (chosen.length && !chosen.includes(clienteId))) return false
  }
  const days = daysOfWeek(rule)
  return !limitDaysOfWeek || !days.length || days.includes(new Date(moment).getDay())
}

const atLeastOne = (quantity: number) => Math.max(1, Math.floor(quantity) || 1)

/** No targets are all there are. A product stands for its variants, too; free-text lines are never meant. */
const isOneOf =
  (type: PromocionConfig['condType'], targets: readonly string[]) =>
  ({ product }: Line): boolean => {
    if (!product) return false
    const ids = {
      product: [product.id, 'parentId' in product ? product.parentId : null],
      brand: [product.marcaId],
      category: [product.categoriaId],
    }[type]
    return ids !== undefined && (!targets.length || ids.some((id) => id && targets.includes(id)))
  }

const overlap = (one: readonly string[], other: readonly string[]) =>
  !one.length || !other.length || one.some((id) => other.includes(id))

const countUnits = (lines: readonly Line[]) =>
  lines.reduce((sum, { quantity }) => sum + Math.floor(quantity), 0)

/** `rewardedAmong` tells how many of the first so many units are given for less: quantities may be of any size. */
function benefit(
  { rewardBenefit, rewardValue }: PromocionConfig,
  lines: readonly Line[],
  rewardedAmong: (first: number) => number,
): number {
  // More than the price would pay the customer for taking it.
  const percent = rewardBenefit === 'free' ? 100 : Math.min(100, Math.max(0, rewardValue || 0))
  let place = 0
  let sum = 0
  for (const { price, quantity } of lines) {
    const next = place + Math.floor(quantity)
    sum += price * (rewardedAmong(next) - rewardedAmong(place))
    place = next
  }
  return roundMoney((sum * percent) / 100)
}
