import { useEffect, useEffectEvent, useState } from 'react'
import { isAmount } from '../lib/amounts'
import { roundMoney } from '../lib/money'
import { AmountField } from '../ui'

interface PriceFieldProps {
  /** The product's name, for screen readers. */
  name: string
  price: number
  /**
   * Called with each valid price while it is typed, so that a button beside the field never saves an older one. `isRestored`
   * tells that it is the one from before.
   */
  onChange: (price: number, isRestored?: boolean) => void
  autoFocus?: boolean
  onLeave?: () => void
  /** Keeps parts of a cent, which a price has that was worked out from the price of a whole box. */
  exact?: boolean
}

/**
 * The price of one piece. Once the field is left, the price is rounded to cents. Without a valid one the field gives back the
 * price from before it was entered.
 */
export function PriceField({ name, price, onChange, autoFocus, onLeave, exact }: PriceFieldProps) {
  const [edit, setEdit] = useState<{ before: number; typed: number | undefined }>()
  const settle = () => {
    if (!edit) return
    const { typed, before } = edit
    if (!isAmount(typed)) onChange(before, true)
    else if (!exact) onChange(roundMoney(typed))
  }
  const settleLast = useEffectEvent(settle)
  // On phones a button can remove the field while it has the focus: then it gets no blur event.
  useEffect(() => () => settleLast(), [])
  const leave = () => {
    settle()
    setEdit(undefined)
    onLeave?.()
  }
  return (
    <AmountField
      aria-label={`Precio de ${name}`}
      autoFocus={autoFocus}
      exact={exact}
      value={edit ? edit.typed : price}
      onChange={(typed) => {
        setEdit({ before: edit?.before ?? price, typed })
        if (isAmount(typed)) onChange(typed)
      }}
      onBlur={leave}
      onSubmitEditing={leave}
    />
  )
}
