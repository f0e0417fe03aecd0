import { formatMoney } from '../../lib/money'
import type { ColorName } from '../look/palette'
import { type TypeVariant, tabular } from '../look/type'
import { AiryDigits } from './AiryDigits'
import { Text } from './Text'

interface AmountProps {
  value: number
  variant?: TypeVariant
  /** Money in and money out: "+" in green, "-" in red. */
  signed?: boolean
  color?: ColorName
  /** Writes commas between the groups of digits, as the till and reports do. */
  commas?: boolean
}

/** A prominent amount of money. Small gaps instead of commas keep long ones narrow. */
export function Amount({ value, variant = 'titleMedium', signed, color, commas }: AmountProps) {
  const text = `${signed && value > 0 ? '+' : ''}${formatMoney(value)}`
  const flow = value < 0 ? 'danger' : value > 0 ? 'success' : 'text'
  return (
    <Text
      variant={variant}
      color={color ?? (signed ? flow : 'text')}
      numberOfLines={1}
      aria-label={text}
      style={[tabular, { flexShrink: 0, textAlign: variant === 'displaySmall' ? 'center' : 'right' }]}
    >
      <AiryDigits text={text} variant={variant} commas={commas} />
    </Text>
  )
}
