import { formatMoney, sumMoney } from '../../lib/money'
import { AmountField, Notice, Text } from '../../ui'
import { byDifference } from '../difference'

interface CountStepProps {
  esperado: number
  value: number | undefined
  onChange: (contado: number | undefined) => void
}

const COLORS = { missing: 'danger', none: 'success', extra: 'success' } as const
const ICONS = { missing: 'alert', none: 'check-circle', extra: 'alert' } as const

export function CountStep({ esperado, value, onChange }: CountStepProps) {
  const difference = sumMoney([value || 0, -esperado])
  const amount = formatMoney(Math.abs(difference))
  // Before anything is typed the whole sum is missing: that is no reason for an alarming colour.
  const isTyped = value !== undefined
  return (
    <>
      <Text>Paso 1: Ingresa la cantidad de dinero físico en efectivo que tienes en caja</Text>
      <Text color="textSecondary">Efectivo esperado: {formatMoney(esperado)}</Text>
      <AmountField large autoFocus aria-label="Efectivo contado" value={value} onChange={onChange} />
      <Notice
        color={isTyped ? byDifference(difference, COLORS) : 'textSecondary'}
        icon={isTyped ? byDifference(difference, ICONS) : 'cash-multiple'}
      >
        {byDifference(difference, {
          missing: `${amount} faltantes`,
          none: 'Cuadra perfectamente (Sin diferencia)',
          extra: `${amount} sobrantes`,
        })}
      </Notice>
    </>
  )
}
