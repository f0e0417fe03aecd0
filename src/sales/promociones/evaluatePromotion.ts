import type { SaleCartItem } from '../../cart/saleCart'
import { cloudNow } from '../../database/cloud/cloudTime'
import {
  condTargets,
  daysOfWeek,
  type PromocionConfig,
  rewardTargets,
  specificClientIds,
} from '../../database/tables'
import { roundMoney } from '../../lib/money'

export type Line = Pick<SaleCartItem, 'product' | 'price' | 'quantity'>

/** The money that a promotion takes off a cart; 0 where it doesn't apply. */
export function evaluatePromotion(
  rule: PromocionConfig,
  cart: readonly Line[],
  clienteId: string | null | undefined,
  /** A sale of another day has the promotions of that day. */
  moment: number = cloudNow(),
): number {
  if (!isOffered(rule, clienteId, moment)) return 0
  // More than the price would pay the customer for taking it.
  const percent = rule.rewardBenefit === 'free' ? 100 : Math.min(100, Math.max(0, rule.rewardValue || 0))
  const { given } = piecesOf(rule, cart)
  const worth = cart.reduce((sum, line) => sum + line.price * (given.get(line) ?? 0), 0)
  return roundMoney((worth * percent) / 100)
}

/** Whole pieces of some lines. Quantities may be of any size, so none is looked at by itself. */
type Pieces = ReadonlyMap<Line, number>

/**
 * The pieces that take part in a promotion. Where goods and rewards are of one group, each whole group of them, from the
 * dearest down, gives its cheapest ones for less. Otherwise the cheapest rewards in the cart are given; what is given
 * doesn't count as bought where both are of one kind.
 */
export function piecesOf(rule: PromocionConfig, cart: readonly Line[]): { bought: Pieces; given: Pieces } {
  const needed = atLeastOne(rule.condQty)
  const each = atLeastOne(rule.rewardQty)
  const conditions = condTargets(rule)
  const rewards = rewardTargets(rule)
  const dearest = cart.filter(isOneOf(rule.condType, conditions)).sort((a, b) => b.price - a.price)
  const units = countUnits(dearest)
  const isOneKind = rule.condType === rule.rewardType

  if (isOneKind && (!rewards.length || isSameList(conditions, rewards))) {
    const size = needed + each
    const grouped = units - (units % size)
    const boughtAmong = (first: number) => {
      const place = Math.min(first, grouped)
      return Math.floor(place / size) * needed + Math.min(place % size, needed)
    }
    const bought = take(dearest, boughtAmong)
    const inGroups = take(dearest, (first) => Math.min(first, grouped))
    return { bought, given: new Map([...inGroups].map(([line, all]) => [line, all - bought.get(line)!])) }
  }
  const cheapest = cart.filter(isOneOf(rule.rewardType, rewards)).sort((a, b) => a.price - b.price)
  const give = (most: number) => take(cheapest, (first) => Math.min(first, most))
  const isBought = new Set(dearest)
  /** What is left to be bought beside the first so many rewards. */
  const leftBeside = (most: number) =>
    isOneKind ? units - countPieces([...give(most)].filter(([line]) => isBought.has(line))) : units
  const isEarned = (most: number) => leftBeside(most) >= Math.ceil(most / each) * needed
  const given = give(greatest(countUnits(cheapest), isEarned))
  const paid = Math.ceil(countPieces(given) / each) * needed
  const others = dearest.map((line) => ({
    line,
    quantity: Math.floor(line.quantity) - ((isOneKind && given.get(line)) || 0),
  }))
  const bought = take(others, (first) => Math.min(first, paid))
  return { bought: new Map([...bought].map(([{ line }, pieces]) => [line, pieces])), given }
}

/** So many of each line, where `among` tells how many of the first so many pieces are meant. */
function take<Some extends { quantity: number }>(lines: readonly Some[], among: (first: number) => number) {
  let place = 0
  return new Map(
    lines.map((line) => {
      const next = place + Math.floor(line.quantity)
      const pieces = among(next) - among(place)
      place = next
      return [line, pieces]
    }),
  )
}

/** The greatest whole number up to `most` that holds, where each one below it holds too; 0 always does. */
function greatest(most: number, holds: (value: number) => boolean): number {
  let [low, high] = [0, most]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (holds(middle)) low = middle
    else high = middle - 1
  }
  return low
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

const isSameList = (one: readonly string[], other: readonly string[]) =>
  new Set(one).size === new Set(other).size && one.every((id) => other.includes(id))

const countUnits = (lines: readonly Line[]) =>
  lines.reduce((sum, { quantity }) => sum + Math.floor(quantity), 0)

const countPieces = (pieces: Iterable<[unknown, number]>) =>
  [...pieces].reduce((sum, [, quantity]) => sum + quantity, 0)
