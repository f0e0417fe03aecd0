import { Amount, type ColorName, Text } from '../../ui'

interface PriceProps {
  value: number
  color?: ColorName
  signed?: boolean
  isHidden: boolean
}

/** An amount, or "---" for users who may not see purchase prices. */
export const Price = ({ isHidden, ...amount }: PriceProps) =>
  isHidden ? (
    <Text variant="titleMedium" color={amount.color}>
      ---
    </Text>
  ) : (
    <Amount commas {...amount} />
  )
