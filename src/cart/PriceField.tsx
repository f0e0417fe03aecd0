import { useEffect, useEffectEvent, useState } from 'react'
import { AmountField } from '../ui'

interface PriceFieldProps {
  /** Of what. */
  name: string
  price: number
  /** Hears each price at once: no button beside the field comes too early. */
  onChange: (price: number) => void
  autoFocus?: boolean
  onLeave?: () => void
}

/** What one piece costs. Left empty, it costs what it did before. */
export function PriceField({ name, price, onChange, autoFocus, onLeave }: PriceFieldProps) {
  const [edit, setEdit] = useState<{ before: number; typed: number | undefined }>()
  const isPrice = (typed: number | undefined): typed is number => typed !== undefined && typed >= 0
  const restore = () => {
    if (edit && !isPrice(edit.typed)) onChange(edit.before)
  }
  const restoreLast = useEffectEvent(restore)
  // On a phone a button takes the field away without its being left.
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
