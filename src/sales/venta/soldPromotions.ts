import type { Cart, SaleCartItem } from '../../cart/saleCart'
import { roundMoney, shareMoney, sumMoney, toCents } from '../../lib/money'
import { evaluatePromotion, piecesOf } from '../promociones/evaluatePromotion'
import { isOnOffer, type Promotion } from '../promociones/promocionesQueries'
import { promotionParts } from '../promociones/promotionParts'
import type { Sale } from './sale'
import { type GivenDiscount, isAutomatic, isFromPromotion, ruleOf } from './saleDiscounts'
import type { StoredSale } from './storedSale'

// A sale that is corrected keeps the promotions that it was sold with. One that would give the stored sale today what it gave
// then hasn't changed since, and is worked out anew.

/** What promotions did for a stored sale. */
export interface SoldPromotions {
  cartItems: Cart
  /** By the promotion's id: whether it would do the same today, and what it took off the sale and each item. */
  byId: ReadonlyMap<string, { isSame: boolean; amount: number; parts: readonly number[] }>
  /** For each item whether it was sold for less by a promotion that has ended or changed since. */
  isSpent: readonly boolean[]
}

export function soldPromotions({ sale, loaded }: StoredSale, rules: readonly Promotion[]): SoldPromotions {
  const { cartItems, selectedCliente, date } = sale
  const given = new Map(
    sale.discounts.map((discount) => [rules.find((rule) => isFromPromotion(rule)(discount)), discount]),
  )
  const promotions = rules.map((promotion) => {
    const discount = given.get(promotion)
    const rule = ruleOf(promotion, discount)
    const amount = discount?.valor ?? 0
    const today = evaluatePromotion(rule, cartItems, selectedCliente, date)
    return { rule, amount, isSame: toCents(today) === toCents(amount) }
  })
  // A line holds only what all promotions together took off it: what isn't from those that are the same is from the others.
  const same = promotionParts(
    cartItems,
    promotions.filter(({ isSame }) => isSame),
  )
  const taken = new Map(loaded.lines.map((line) => [line.id, line.descuentoPromociones ?? 0]))
  const rest = cartItems.map(({ existingMpId = '' }, index) =>
    Math.max(0, sumMoney([taken.get(existingMpId) ?? 0, -same[index]!])),
  )
  // Lines of older versions don't hold it.
  const weights = rest.some(Boolean) ? rest : cartItems.map(({ price, quantity }) => price * quantity)
  const byId = new Map(
    promotions.map(({ rule, amount, isSame }) => [
      rule.id,
      {
        isSame,
        amount,
        parts: isSame ? promotionParts(cartItems, [{ rule, amount }]) : shareMoney(amount, weights),
      },
    ]),
  )
  // A coupon that was chosen before other goods gives less than it would for all: it hasn't changed by that.
  const ended = promotions.filter(({ rule, isSame }) => !isOnOffer(rule) || (isAutomatic(rule) && !isSame))
  const isSpent = cartItems.map((_, index) => ended.some(({ rule }) => byId.get(rule.id)!.parts[index]! > 0))
  return { cartItems, byId, isSpent }
}

/**
 * What a promotion takes off each item of a corrected sale, where that isn't what it would take off a new one. `discount`
 * is what the sale has of it.
 */
export function keptParts(
  sold: SoldPromotions,
  { cartItems, selectedCliente, date }: Pick<Sale, 'cartItems' | 'selectedCliente' | 'date'>,
  promotion: Promotion,
  discount: GivenDiscount | undefined,
): number[] | undefined {
  const { isSame, amount, parts } = sold.byId.get(promotion.id)!
  const isTakenOut = amount > 0 && !discount
  const isAsToday = discount?.isChosen || (isSame && !isTakenOut)
  if (isAsToday && !sold.isSpent.some(Boolean) && !cartItems.some(({ returned }) => returned))
    return undefined
  const rule = ruleOf(promotion, discount)
  const evaluate = (cart: Cart) => evaluatePromotion(rule, cart, selectedCliente, date)
  const before = cartItems.map((item) => soldBefore(sold.cartItems, cartItems, item))
  const old = cartItems.map((item, index) => ({ ...item, quantity: before[index]!.pieces }))
  /** What so many pieces of an item keep of what they got: less where they were made cheaper. */
  const partOf = (index: number, pieces: number) => {
    const { place } = before[index]!
    const stored = sold.cartItems[place]
    if (!stored || !discount) return 0
    const { price } = old[index]!
    const cheaper = price < stored.price ? price / stored.price : 1
    return roundMoney((parts[place]! * cheaper * pieces) / stored.quantity)
  }
  const most = isAutomatic(promotion) ? Number.POSITIVE_INFINITY : (discount?.valor ?? 0)
  const keptOfToday = () => {
    const repriced = old.map((item) => ({ ...item, price: newPriceOf(cartItems, item) }))
    const shares = promotionParts(repriced, [{ rule, amount: evaluate(repriced) }])
    const ofReturned = old.map(({ returned = 0 }, index) => partOf(index, returned))
    return besideReturned(repriced, shares, ofReturned, most)
  }
  const kept = isAsToday ? keptOfToday() : old.map(({ quantity }, index) => partOf(index, quantity))
  if (!isAsToday && !isAutomatic(promotion)) return kept

  // New goods add what the promotion gives them by its rules of today. Pieces that came back earn nothing for them, nor do
  // those that were sold for less by a promotion that is over.
  const earning = (cart: Cart) =>
    cart.map((item, index) => {
      const { place, pieces } = before[index]!
      return { ...item, quantity: item.quantity - (sold.isSpent[place] ? pieces : (item.returned ?? 0)) }
    })
  const [earned, fresh] = [earning(old), earning(cartItems)]
  const more = Math.min(
    evaluate(cartItems) - evaluate(old),
    evaluate(fresh) - evaluate(earned),
    most - sumMoney(kept),
  )
  /** How many pieces of each item take part in the promotion. */
  const taking = (cart: Cart) => {
    const { bought, given } = piecesOf(rule, cart)
    return cart.map((item) => (bought.get(item) ?? 0) + (given.get(item) ?? 0))
  }
  const tookBefore = taking(earned)
  // A new piece may earn one that was sold before: both take part from now on.
  const added = shareMoney(
    Math.max(0, more),
    taking(fresh).map((pieces, index) => fresh[index]!.price * Math.max(0, pieces - tookBefore[index]!)),
  )
  return kept.map((part, index) => sumMoney([part, added[index]!]))
}

/**
 * What items get of a promotion where pieces of them came back. Those keep their part, `ofReturned`. The others get theirs of
 * `shares`, which is what all would get. Together it is `most` at most.
 */
function besideReturned(
  items: Cart,
  shares: readonly number[],
  ofReturned: readonly number[],
  most: number,
): number[] {
  const ofOthers = items.map(({ quantity, returned = 0 }, index) => {
    const share = shares[index]!
    return sumMoney([share, (-share * returned) / (quantity || 1)])
  })
  const left = Math.max(0, most - sumMoney(ofReturned))
  const given = shareMoney(Math.min(left, sumMoney(ofOthers)), ofOthers)
  return ofReturned.map((part, index) => sumMoney([part, given[index]!]))
}

/** Where an item stood in the stored sale, and how many of its pieces were sold there. */
function soldBefore(stored: Cart, cart: Cart, { existingMpId, isBack, quantity }: SaleCartItem) {
  const isOfLine = (item: SaleCartItem) => !!existingMpId && item.existingMpId === existingMpId
  const place = stored.findIndex(isOfLine)
  const sold = stored[place]?.quantity ?? 0
  const back = isBack ? 0 : (cart.find((item) => item.isBack && isOfLine(item))?.quantity ?? 0)
  return { place, pieces: Math.min(quantity, sold - back) }
}

/** The price of an item, or that of the other pieces of its line if these came back. */
const newPriceOf = (cart: Cart, { isBack, existingMpId, price }: SaleCartItem) =>
  cart.find((item) => isBack && !item.isBack && item.existingMpId === existingMpId)?.price ?? price
