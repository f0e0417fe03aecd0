import { AttributeKey, minimumStock, UNLIMITED_STOCK } from '../database/tables'
import type { ColorName, IconName } from '../ui'

export interface StockStatus {
  text: string
  color: ColorName
  icon: IconName
}

/** How a stock stands against the minimum. What is sold out says so, whether a minimum applies or not. */
export function getStockStatus(
  stock: number | null | undefined,
  minimum = 10,
  appliesMinimum = true,
): StockStatus {
  if (stock == null) return { text: 'Calculando...', color: 'text', icon: 'timer-sand' }
  if (stock <= 0) return { text: 'Agotado', color: 'danger', icon: 'close-circle' }
  if (appliesMinimum && stock <= minimum)
    return { text: 'Stock Bajo', color: 'orangeWarning', icon: 'alert-circle' }
  return { text: 'En Stock', color: 'success', icon: 'check-circle' }
}

const UNLIMITED: StockStatus = { text: 'Ilimitado', color: 'success', icon: 'check-circle' }

/** The values of a product's attributes by key, as far as it has them. */
type Attributes = { [Key in 'stock_minimo' | 'use_stock_minimo' | 'stock_ilimitado']?: string | null }

/** What a product is judged by: its own settings, and what a variant takes over from its parent. */
export function stockRules(own: Attributes, general: number, parent?: Attributes) {
  return {
    minimum: minimumStock(own[AttributeKey.stockMinimo], general),
    appliesMinimum: (own[AttributeKey.useStockMinimo] ?? parent?.[AttributeKey.useStockMinimo]) !== 'false',
    isUnlimited: own[AttributeKey.stockIlimitado] === 'true',
  }
}

/** The status of an item with its rules, and how its stock is written. */
export function itemStatus(
  stock: number | null | undefined,
  { isUnlimited, minimum, appliesMinimum }: ReturnType<typeof stockRules>,
): StockStatus & { count?: string } {
  // A parent has no end as long as one of its variants has none.
  if (isUnlimited || (stock ?? 0) >= UNLIMITED_STOCK) return { ...UNLIMITED, count: '∞' }
  return { ...getStockStatus(stock, minimum, appliesMinimum), count: stock?.toLocaleString('es-MX') }
}
