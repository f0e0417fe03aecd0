import { plainMoney } from '../../lib/money'
import { SecondAction, Sum } from '../../ui'

interface InFavourProps {
  amount: number
  onPayBack: () => void
}

/** What the customer gets back, at the foot of a bill, with the button that pays it. */
export const InFavour = ({ amount, onPayBack }: InFavourProps) => (
  <>
    <Sum total label="A favor del cliente:" value={amount} color="orangeWarning" />
    <SecondAction
      icon="cash-refund"
      label={`Devolver ${plainMoney(amount)}`}
      color="primary"
      onPress={onPayBack}
    />
  </>
)
