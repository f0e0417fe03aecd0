import type { Cart } from '../../cart/saleCart'
import type { PromocionConfig } from '../../database/tables'
import type { Discount } from '../../ledger/documents/documentTotals'
import { newId } from '../../lib/ids'
import { isOnOffer } from '../promociones/promocionesQueries'
import { promotionParts } from '../promociones/promotionParts'

/** A discount in the list of a sale. What it takes off follows from the goods. */
export interface GivenDiscount extends Discount {
  /** That of its promotion or of the stored discount. */
  id: string
  /** A promotion that comes and goes by itself. */
  isAutomatic?: boolean
}

export interface AppliedDiscount extends GivenDiscount {
  montoDescuento: number
}

export type Discounts = readonly GivenDiscount[]

/** Stored promotions are plain discounts: only the name tells which one it was. */
const isOf = (rule: PromocionConfig) => (discount: GivenDiscount) =>
  discount.id === rule.id || (!!discount.existingDiscountId && discount.titulo === rule.name)

const toDiscount = (rule: PromocionConfig, valor: number, before?: GivenDiscount): GivenDiscount => ({
  ...before,
  id: before?.id ?? rule.id,
  titulo: rule.name,
  tipo: 'amount',
  valor,
})

/**
 * The list with what its promotions take off by now: those that apply by themselves come and go, chosen ones never take
 * off more than when they were chosen. Nor do those that ended since the sale was stored.
 */
export function withPromotions(
  discounts: Discounts,
  rules: readonly PromocionConfig[],
  evaluate: (rule: PromocionConfig) => number,
): Discounts {
  const comesByItself = (rule: PromocionConfig) => rule.applyType === 'auto' && isOnOffer(rule)
  const others = discounts.flatMap((discount) => {
    const rule = rules.find((one) => isOf(one)(discount))
    if (!rule || comesByItself(rule)) return discount
    const valor = Math.min(discount.valor, evaluate(rule))
    return valor > 0 ? { ...discount, valor } : []
  })
  const automatic = rules.flatMap((rule) => {
    if (!comesByItself(rule)) return []
    const place = others.findIndex(isOf(rule))
    const [before] = place < 0 ? [] : others.splice(place, 1)
    const valor = evaluate(rule)
    return valor > 0 ? { ...toDiscount(rule, valor, before), isAutomatic: true } : []
  })
  return [...others, ...automatic]
}

/** What its promotions take off each line of a sale. Whatever else is taken off comes off all of them alike. */
export const promotionPartsOf = (
  cart: Cart,
  discounts: readonly AppliedDiscount[],
  rules: readonly PromocionConfig[],
): number[] =>
  promotionParts(
    cart,
    discounts.flatMap((discount) => {
      const rule = rules.find((one) => isOf(one)(discount))
      return rule ? { rule, amount: discount.montoDescuento } : []
    }),
  )

/** A promotion that somebody chose. It keeps what it took off then; chosen again, it is evaluated again. */
export const withPromotion = (discounts: Discounts, rule: PromocionConfig, valor: number): Discounts =>
  valor > 0 ? replaceOrAppend(discounts, toDiscount(rule, valor, discounts.find(isOf(rule)))) : discounts

/** In the place of the one with its id, else at the end. */
const replaceOrAppend = (discounts: Discounts, discount: GivenDiscount): Discounts =>
  discounts.some(({ id }) => id === discount.id)
    ? discounts.map((other) => (other.id === discount.id ? discount : other))
    : [...discounts, discount]

/** A discount that was typed, in the place of the one that was edited. */
export const withCustom = (discounts: Discounts, typed: Discount, edited?: GivenDiscount): Discounts =>
  replaceOrAppend(discounts, {
    ...edited,
    ...typed,
    id: edited?.id ?? `discount_${newId()}`,
    titulo: typed.titulo.trim() || 'Descuento General',
  })
