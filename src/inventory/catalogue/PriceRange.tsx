import { formatMoney } from '../../lib/money'
import { Amount, Text, tabular } from '../../ui'
import { AiryDigits } from '../../ui/parts/AiryDigits'

interface PriceRangeProps {
  lowest: number | null
  highest: number | null
  /** Two lines, where a name beside them needs the room. */
  isNarrow?: boolean
}

/** What the variants of a product cost: one price, or the cheapest and the dearest. */
export function PriceRange({ lowest, highest, isNarrow }: PriceRangeProps) {
  if (lowest === highest) return <Amount value={lowest ?? 0} />
  return (
    <Text variant="titleMedium" style={[tabular, { textAlign: 'right' }]}>
      <AiryDigits variant="titleMedium" text={formatMoney(lowest ?? 0)} />
      {isNarrow ? ' -\n' : ' - '}
      <AiryDigits variant="titleMedium" text={formatMoney(highest ?? 0)} />
    </Text>
  )
}
