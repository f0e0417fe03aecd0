import { UNLIMITED_STOCK } from '../database/tables'
import { formatQuantity } from '../lib/quantities'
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

/** What a query says of an item: no minimum where it is switched off. */
interface Stocked {
  stock: number | null
  minimum: number | null
  isUnlimited: boolean
}

/** The status of an item, and how its stock is written. */
export function itemStatus({ stock, minimum, isUnlimited }: Stocked): StockStatus & { count?: string } {
  // A parent has no end as long as one of its variants has none.
  if (isUnlimited || (stock ?? 0) >= UNLIMITED_STOCK) return { ...UNLIMITED, count: '∞' }
  const status = getStockStatus(stock, minimum ?? undefined, minimum !== null)
  return { ...status, count: stock == null ? undefined : formatQuantity(stock) }
}
