import { cloudNow } from '../../database/cloud/cloudTime'
import type { Choices } from '../../ui'
import type { DateRange } from '../shared/periods'

export type RankingPeriod = '7days' | '30days' | 'month' | 'year' | 'all'

/** For `FilterChoice`. */
export const RANKING_PERIODS: Choices<RankingPeriod> = [
  ['7days', '7 días'],
  ['30days', '30 días'],
  ['month', 'Este mes'],
  ['year', 'Este año'],
  ['all', 'Histórico'],
]

/** Whole days in local time, up to the end of today. */
export function getPeriodRange(period: RankingPeriod, now = new Date(cloudNow())): DateRange {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const begins = {
    '7days': new Date(year, month, day - 7),
    '30days': new Date(year, month, day - 30),
    month: new Date(year, month),
    year: new Date(year, 0),
    all: new Date(2000, 0),
  }
  return { from: begins[period].getTime(), to: new Date(year, month, day + 1).getTime() - 1 }
}
