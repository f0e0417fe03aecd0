import { toCents } from '../lib/money'
import type { ColorName } from '../ui'

/** Which of three cases holds for what was counted less what was expected. Less than half a cent is no difference. */
export function byDifference<T>(difference: number, cases: { missing: T; none: T; extra: T }): T {
  const cents = toCents(difference)
  if (cents === 0) return cases.none
  return cents < 0 ? cases.missing : cases.extra
}

export const differenceColor = (difference: number): ColorName =>
  byDifference<ColorName>(difference, { missing: 'danger', none: 'textSecondary', extra: 'success' })
