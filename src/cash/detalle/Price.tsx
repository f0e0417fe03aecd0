import { Amount, type ColorName, Text } from '../../ui'

interface PriceProps {
  value: number
  color?: ColorName
  signed?: boolean
  isHidden: boolean
}

/** What the shop pays is shown only to those who may know. */
export const Price = ({ isHidden, ...amount }: PriceProps) =>
  isHidden ? (
    <Text variant="titleMedium" color={amount.color}>
      ---
    </Text>
  ) : (
    <Amount commas {...amount} />
  )
