import { useEffect, useEffectEvent, useState } from 'react'
import { AmountField } from '../ui'

interface PriceFieldProps {
  /** The product's name, for screen readers. */
  name: string
  price: number
  /** Called with each valid price while it is typed, so that a button beside the field never saves an older one. */
  onChange: (price: number) => void
  autoFocus?: boolean
  onLeave?: () => void
}

/** The price of one piece. Left without a valid price, the field gives back the one from before it was entered. */
export function PriceField({ name, price, onChange, autoFocus, onLeave }: PriceFieldProps) {
  const [edit, setEdit] = useState<{ before: number; typed: number | undefined }>()
  const isPrice = (typed: number | undefined): typed is number => typed !== undefined && typed >= 0
  const restore = () => {
    if (edit && !isPrice(edit.typed)) onChange(edit.before)
  }
  const restoreLast = useEffectEvent(restore)
  // On phones a button can remove the field while it has the focus: then it gets no blur event.
  useEffect(() => () => restoreLast(), [])
  const leave = () => {
    restore()
    setEdit(undefined)
    onLeave?.()
  }
  return (
    <AmountField
      aria-label={`Precio de ${name}`}
      autoFocus={autoFocus}
      value={edit ? edit.typed : price}
      onChange={(typed) => {
        setEdit({ before: edit?.before ?? price, typed })
        if (isPrice(typed)) onChange(typed)
      }}
      onBlur={leave}
      onSubmitEditing={leave}
    />
  )
}
