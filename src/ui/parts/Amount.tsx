import { formatMoney } from '../../lib/money'
import { AiryDigits } from '../fields/AiryDigits'
import type { ColorName } from '../look/palette'
import { type TypeVariant, tabular } from '../look/type'
import { Text } from './Text'

interface AmountProps {
  value: number
  variant?: TypeVariant
  /** Money in and money out: "+" in green, "-" in red. */
  signed?: boolean
  color?: ColorName
  /** Groups the digits by commas in place of air: in the till and in reports. */
  commas?: boolean
}

/** Money that leads: air in place of commas, so that long amounts stay narrow and whole. */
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
