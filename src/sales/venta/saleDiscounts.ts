import type { Cart } from '../../cart/saleCart'
import type { PromocionConfig } from '../../database/tables'
import type { Discount } from '../../ledger/documents/documentTotals'
import { newId } from '../../lib/ids'
import { shareMoney, sumMoney } from '../../lib/money'
import { isOnOffer, type Promotion, withLivingTargets } from '../promociones/promocionesQueries'
import { promotionParts } from '../promociones/promotionParts'
import type { SoldPromotions } from './soldPromotions'

/** A discount of a sale that is being edited. How much money it takes off is worked out from the goods. */
export interface GivenDiscount extends Discount {
  /** The id of its promotion, or of the stored discount. */
  id: string
  /** A promotion that is applied by itself, as long as the sale fulfils its conditions. */
  isAutomatic?: boolean
  /** A promotion that somebody has chosen for the sale as it is now, not one that a stored sale was sold with. */
  isChosen?: boolean
  /** What it takes off each item, where that doesn't follow from the promotion of today. */
  parts?: readonly number[]
}

export interface AppliedDiscount extends GivenDiscount {
  montoDescuento: number
}

export type Discounts = readonly GivenDiscount[]

/** Whether a discount is that of a promotion. Older sales have not stored its id: there the title tells. */
export const isFromPromotion =
  (rule: PromocionConfig) =>
  ({ promocionId, existingDiscountId, titulo }: GivenDiscount) =>
    promocionId == null ? !!existingDiscountId && titulo === rule.name : promocionId === rule.id

/** The promotion by which a discount is reckoned. That of a stored sale keeps categories and brands that were deleted since. */
export const ruleOf = (promotion: Promotion, discount: GivenDiscount | undefined): PromocionConfig =>
  discount?.existingDiscountId ? promotion : withLivingTargets(promotion)

/** Whether a promotion is applied by itself. */
export const isAutomatic = (rule: PromocionConfig) => rule.applyType === 'auto' && isOnOffer(rule)

const toDiscount = (rule: PromocionConfig, valor: number, before?: GivenDiscount): GivenDiscount => ({
  ...before,
  id: before?.id ?? rule.id,
  promocionId: rule.id,
  titulo: rule.name,
  tipo: 'amount',
  valor,
})

/**
 * The discounts of a sale after its goods have changed. Automatic promotions are evaluated anew, so they can appear or
 * vanish. Promotions that somebody chose, and those that ended since the sale was stored, can only take off less than before.
 */
export function withPromotions(
  discounts: Discounts,
  rules: readonly Promotion[],
  evaluate: (rule: PromocionConfig) => number,
  /** Of a stored sale, see `keptParts`. */
  partsOf?: (promotion: Promotion, before: GivenDiscount | undefined) => readonly number[] | undefined,
): Discounts {
  const reckon = (promotion: Promotion, before?: GivenDiscount) => {
    const parts = partsOf?.(promotion, before)
    return { valor: parts ? sumMoney(parts) : evaluate(ruleOf(promotion, before)), parts }
  }
  const others = discounts.flatMap((discount) => {
    const rule = rules.find((one) => isFromPromotion(one)(discount))
    if (!rule || isAutomatic(rule)) return discount
    const { valor: given, parts } = reckon(rule, discount)
    const valor = Math.min(discount.valor, given)
    return valor > 0 ? { ...discount, valor, parts: parts && shareMoney(valor, parts) } : []
  })
  const automatic = rules.flatMap((rule) => {
    if (!isAutomatic(rule)) return []
    const place = others.findIndex(isFromPromotion(rule))
    const [before] = place < 0 ? [] : others.splice(place, 1)
    const { valor, parts } = reckon(rule, before)
    if (valor <= 0) return []
    // What a stored sale keeps is still called what it was, and can be taken out.
    return before && parts
      ? { ...before, valor, parts }
      : { ...toDiscount(rule, valor, before), parts, isAutomatic: true }
  })
  return [...others, ...automatic]
}

/**
 * How much promotions take off each item of a sale. Other discounts are shared by all items, and not counted here. `sold` is
 * given as long as the items are those of the stored sale.
 */
export const promotionPartsOf = (
  cart: Cart,
  discounts: readonly AppliedDiscount[],
  rules: readonly Promotion[],
  sold?: SoldPromotions,
): number[] =>
  discounts
    .map((discount) => {
      const rule = rules.find((one) => isFromPromotion(one)(discount))
      if (!rule) return []
      const before = discount.isChosen ? undefined : sold?.byId.get(rule.id)?.parts
      const taken = { rule: ruleOf(rule, discount), amount: discount.montoDescuento }
      return discount.parts ?? before ?? promotionParts(cart, [taken])
    })
    .reduce<number[]>(
      (sums, parts) => sums.map((sum, index) => sumMoney([sum, parts[index] ?? 0])),
      cart.map(() => 0),
    )

/** Adds a promotion that somebody chose, with the amount that it takes off now. Chosen again, it gets the new amount. */
export const withPromotion = (discounts: Discounts, rule: PromocionConfig, valor: number): Discounts =>
  valor > 0
    ? replaceOrAppend(discounts, {
        ...toDiscount(rule, valor, discounts.find(isFromPromotion(rule))),
        isChosen: true,
      })
    : discounts

/** Replaces the discount with the same id, or appends it. */
const replaceOrAppend = (
  discounts: Discounts,
  discount: GivenDiscount,
  replacedId = discount.id,
): Discounts =>
  discounts.some(({ id }) => id === replacedId)
    ? discounts.map((other) => (other.id === replacedId ? discount : other))
    : [...discounts, discount]

/**
 * Appends a discount that was typed, or replaces the one that was edited. A promotion that is edited becomes a typed discount
 * with an id of its own: otherwise it would go on following what the promotion gives.
 */
export function withCustom(discounts: Discounts, typed: Discount, edited?: GivenDiscount): Discounts {
  const isTyped = edited?.promocionId === ''
  const discount: GivenDiscount = {
    ...(isTyped && edited),
    ...typed,
    id: isTyped ? edited.id : `discount_${newId()}`,
    promocionId: '',
    titulo: typed.titulo.trim() || 'Descuento General',
  }
  return replaceOrAppend(discounts, discount, edited?.id)
}
