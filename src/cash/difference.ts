import { toCents } from '../lib/money'
import type { ColorName } from '../ui'

/** Picks one of three values for a cut's difference: cash is missing, nothing is, or there is too much. */
export function byDifference<T>(difference: number, cases: { missing: T; none: T; extra: T }): T {
  const cents = toCents(difference)
  if (cents === 0) return cases.none
  return cents < 0 ? cases.missing : cases.extra
}

export const differenceColor = (difference: number): ColorName =>
  byDifference<ColorName>(difference, { missing: 'danger', none: 'textSecondary', extra: 'success' })
