import { cloudNow } from '../../database/cloud/cloudTime'
import { DAY } from '../../lib/dates'
import { counted } from '../../lib/text'
import type { ReabastecimientoItem } from './readReabastecimiento'

/** How many pieces are sold in 30 days, on average since `desde`. */
const monthlySales = (sold: number, desde: number, now: number): number =>
  Math.round((sold / Math.max(1, (now - desde) / DAY)) * 30)

/** How long a stock lasts at that pace, in words: at most "+1 Mes". */
function stockLasts(stock: number, salesPerMonth: number): string {
  if (stock <= 0) return 'Producto agotado'
  if (salesPerMonth <= 0) return '+1 Mes'
  const days = Math.round((stock / salesPerMonth) * 30)
  if (days <= 1) return '1 día'
  if (days < 7) return `${days} días`
  const weeks = Math.round(days / 7)
  if (weeks >= 4) return '+1 Mes'
  return counted(weeks, 'semana', 'semanas')
}

type Sold = Pick<ReabastecimientoItem, 'stockActual' | 'vendidas' | 'desde'>

/** How many pieces are sold in a month, and how long the stock lasts. */
export function paceOf({ stockActual, vendidas, desde }: Sold, now = cloudNow()) {
  const piezasVendidasMes = monthlySales(vendidas, desde, now)
  return { piezasVendidasMes, tiempoDura: stockLasts(stockActual, piezasVendidasMes) }
}
