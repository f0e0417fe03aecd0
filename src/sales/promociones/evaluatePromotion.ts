import type { SaleCartItem } from '../../cart/saleCart'
import { cloudNow } from '../../database/cloud/cloudTime'
import {
  condTargets,
  daysOfWeek,
  type PromocionConfig,
  rewardTargets,
  specificClientIds,
} from '../../database/tables'
import { lookUp } from '../../lib/lookUp'
import { roundMoney } from '../../lib/money'

export type Line = Pick<SaleCartItem, 'product' | 'price' | 'quantity'>

/** The money that a promotion takes off a cart; 0 where it doesn't apply. */
export function evaluatePromotion(
  rule: PromocionConfig,
  cart: readonly Line[],
  clienteId: string | null | undefined,
  /** The date of the sale: only promotions of that day count. */
  moment: number = cloudNow(),
): number {
  if (!isOffered(rule, clienteId, moment)) return 0
  // More than 100 % would pay the customer for taking the goods.
  const percent = rule.rewardBenefit === 'free' ? 100 : Math.min(100, Math.max(0, rule.rewardValue || 0))
  const { given } = piecesOf(rule, cart)
  const worth = cart.reduce((sum, line) => sum + line.price * (given.get(line) ?? 0), 0)
  return roundMoney((worth * percent) / 100)
}

/** How many whole pieces of each line. Quantities may be of any size, so pieces are counted and never listed. */
type Pieces = ReadonlyMap<Line, number>

/**
 * The pieces that take part in a promotion: those that have to be bought, and those that are given for less.
 *
 * Where the reward is one of the goods of the condition (nothing else was chosen, or the same), these are parted into groups
 * of so many to buy and so many to give, from the dearest down, and each whole group gives its cheapest ones. Where the
 * reward is something else, its cheapest pieces in the cart are given.
 */
export function piecesOf(rule: PromocionConfig, cart: readonly Line[]): { bought: Pieces; given: Pieces } {
  const conditions = condTargets(rule)
  const rewards = rewardTargets(rule)
  const isOneKind = rule.condType === rule.rewardType
  const buys = cart.filter(isOneOf(rule.condType, conditions)).sort((a, b) => b.price - a.price)
  if (!rewards.length || (isOneKind && isSameList(conditions, rewards))) return piecesOfGroups(rule, buys)
  const gives = cart.filter(isOneOf(rule.rewardType, rewards)).sort((a, b) => a.price - b.price)
  return piecesOfReward(rule, buys, gives, isOneKind)
}

/** The pieces where goods earn some of their own kind. */
function piecesOfGroups(rule: PromocionConfig, buys: readonly Line[]) {
  const needed = atLeastOne(rule.condQty)
  const size = needed + atLeastOne(rule.rewardQty)
  const units = countUnits(buys)
  const inGroups = units - (units % size)
  const bought = new Map<Line, number>()
  const given = new Map<Line, number>()
  /** How many of the first pieces have to be bought. */
  const boughtAmong = (first: number) => Math.floor(first / size) * needed + Math.min(first % size, needed)
  let start = 0
  for (const line of buys) {
    const end = Math.min(start + Math.floor(line.quantity), inGroups)
    const pieces = boughtAmong(end) - boughtAmong(start)
    bought.set(line, pieces)
    given.set(line, end - start - pieces)
    start = end
  }
  return { bought, given }
}

/**
 * The pieces where goods earn others. Some goods may be both: shirts that earn a shirt or a cap. If both lists name goods of
 * one kind, such a piece is either bought or given, so it is given only where enough others are left to be bought.
 */
function piecesOfReward(
  rule: PromocionConfig,
  buys: readonly Line[],
  gives: readonly Line[],
  isOneKind: boolean,
) {
  const needed = atLeastOne(rule.condQty)
  const each = atLeastOne(rule.rewardQty)
  const units = countUnits(buys)
  const mustBuy = (rewards: number) => Math.ceil(rewards / each) * needed
  const isToBuy = new Set(isOneKind ? buys : [])
  const isBoth = new Set(gives.filter((line) => isToBuy.has(line)))
  const both = countUnits([...isBoth])
  const others = countUnits(gives) - both
  const isEarned = (rewards: number) => {
    const spare = units - mustBuy(rewards)
    return spare >= 0 && others + Math.min(both, spare) >= rewards
  }
  const rewards = greatest(countUnits(gives), isEarned)

  const given = new Map<Line, number>()
  let left = rewards
  let spare = units - mustBuy(rewards)
  for (const line of gives) {
    const pieces = Math.min(Math.floor(line.quantity), isBoth.has(line) ? Math.min(left, spare) : left)
    given.set(line, pieces)
    left -= pieces
    if (isBoth.has(line)) spare -= pieces
  }
  const bought = new Map<Line, number>()
  let toBuy = mustBuy(rewards)
  for (const line of buys) {
    const notGiven = Math.floor(line.quantity) - (isBoth.has(line) ? given.get(line)! : 0)
    const pieces = Math.min(notGiven, toBuy)
    bought.set(line, pieces)
    toBuy -= pieces
  }
  return { bought, given }
}

/** The greatest whole number up to `most` for which a condition holds that also holds for each smaller one. At least 0. */
function greatest(most: number, holds: (value: number) => boolean): number {
  let [low, high] = [0, most]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (holds(middle)) low = middle
    else high = middle - 1
  }
  return low
}

/** Older versions stored this text among the ids of customers. It stands for nobody. */
export const PLACEHOLDER = '_temp_placeholder_'

/** Whether the last day of a promotion is over. */
export const hasEnded = ({ limitedDates, endDate }: PromocionConfig, moment: number): boolean =>
  !!limitedDates && !!endDate && moment > new Date(endDate).setHours(23, 59, 59, 999)

function isOffered(rule: PromocionConfig, clienteId: string | null | undefined, moment: number): boolean {
  const { limitedDates, startDate, limitToRegisteredClients, limitDaysOfWeek } = rule
  if (limitedDates && startDate && moment < new Date(startDate).setHours(0, 0, 0, 0)) return false
  if (hasEnded(rule, moment)) return false
  if (limitToRegisteredClients) {
    const chosen = specificClientIds(rule).filter((id) => id !== PLACEHOLDER)
    if (!clienteId || (chosen.length && !chosen.includes(clienteId))) return false
  }
  const days = daysOfWeek(rule)
  return !limitDaysOfWeek || !days.length || days.includes(new Date(moment).getDay())
}

const atLeastOne = (quantity: number) => Math.max(1, Math.floor(quantity) || 1)

/**
 * Whether a line is one of the targets. An empty list means all goods, and a product includes its variants. Free text never
 * counts.
 */
const isOneOf =
  (type: PromocionConfig['condType'], targets: readonly string[]) =>
  ({ product }: Line): boolean => {
    if (!product) return false
    const ids = lookUp(
      {
        product: [product.id, 'parentId' in product ? product.parentId : null],
        brand: [product.marcaId],
        category: [product.categoriaId],
      },
      type,
    )
    return ids !== undefined && (!targets.length || ids.some((id) => id && targets.includes(id)))
  }

const isSameList = (one: readonly string[], other: readonly string[]) =>
  new Set(one).size === new Set(other).size && one.every((id) => other.includes(id))

const countUnits = (lines: readonly Line[]) =>
  lines.reduce((sum, { quantity }) => sum + Math.floor(quantity), 0)
