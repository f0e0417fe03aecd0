import { cloudNow } from '../../database/cloud/cloudTime'
import type { Choices } from '../../ui'

export type Period = 'today' | 'week' | 'month' | 'year'

/** For `FilterChoice`. */
export const PERIODS: Choices<Period> = [
  ['today', 'Hoy'],
  ['week', 'Semana'],
  ['month', 'Mes'],
  ['year', 'Año'],
]

/** Both ends belong to it. */
export interface DateRange {
  from: number
  to: number
}

/**
 * From the first moment of the period to the end of today, in local time. Weeks begin on Sunday. A year goes on to its
 * last day: what is dated ahead belongs to it.
 */
export function getDateRange(period: Period, now = new Date(cloudNow())): DateRange {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const begins = {
    today: new Date(year, month, day),
    week: new Date(year, month, day - now.getDay()),
    month: new Date(year, month, 1),
    year: new Date(year, 0, 1),
  }
  const next = period === 'year' ? new Date(year + 1, 0, 1) : new Date(year, month, day + 1)
  return { from: begins[period].getTime(), to: next.getTime() - 1 }
}
