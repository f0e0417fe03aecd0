import { cloudNow } from '../../database/cloud/cloudTime'
import { DAY } from '../../lib/dates'
import { counted } from '../../lib/text'
import type { ReabastecimientoItem } from './readReabastecimiento'

/** How many pieces go out in 30 days, on average since `desde`. */
const monthlyPace = (gone: number, desde: number, now: number): number =>
  Math.round((gone / Math.max(1, (now - desde) / DAY)) * 30)

/** How long a stock lasts at that pace, in words: at most "+1 Mes". */
function stockLasts(stock: number, perMonth: number): string {
  if (stock <= 0) return 'Producto agotado'
  if (perMonth <= 0) return '+1 Mes'
  const days = Math.round((stock / perMonth) * 30)
  if (days <= 1) return '1 día'
  if (days < 7) return `${days} días`
  const weeks = Math.round(days / 7)
  if (weeks >= 4) return '+1 Mes'
  return counted(weeks, 'semana', 'semanas')
}

type Gone = Pick<ReabastecimientoItem, 'stockActual' | 'salidas' | 'desde'>

/** How many pieces are sold or used up in a month, and how long the stock lasts. */
export function paceOf({ stockActual, salidas, desde }: Gone, now = cloudNow()) {
  const salidasPorMes = monthlyPace(salidas, desde, now)
  return { salidasPorMes, tiempoDura: stockLasts(stockActual, salidasPorMes) }
}
