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

/** How many pieces of each line. A map, as quantities can be too large to list single pieces. */
type Pieces = ReadonlyMap<Line, number>

/**
 * The pieces that take part in a promotion: those that must be bought, and those that are given for less.
 *
 * Where both sides name the same goods ("3 for 2"), the pieces are sorted from the dearest to the cheapest and parted into
 * whole groups; the last pieces of each group are given. Where they name different goods, the cheapest rewards in the cart
 * are given, and a piece that is given doesn't count as bought as well.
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
  /** How many bought pieces are left when so many rewards are given for less. */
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

/** Pieces of each line, in their order. `among(n)` tells how many of the first n pieces are taken. */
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

/** The greatest whole number up to `most` for which `holds` is true. It must be true for all numbers below, too. */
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

/**
 * Whether a line is one of the targets. An empty list means all goods, and a product includes its variants. Free text never
 * counts.
 */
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
