import { plainMoney } from '../../lib/money'
import { SecondAction, Sum } from '../../ui'

interface InFavourProps {
  amount: number
  /** Left out for users who may not pay it back. */
  onPayBack?: () => void
}

/** What the customer gets back, at the foot of a bill, with the button that pays it. */
export const InFavour = ({ amount, onPayBack }: InFavourProps) => (
  <>
    <Sum total label="A favor del cliente:" value={amount} color="orangeWarning" />
    {onPayBack && (
      <SecondAction
        icon="cash-refund"
        label={`Devolver ${plainMoney(amount)}`}
        color="primary"
        onPress={onPayBack}
      />
    )}
  </>
)
