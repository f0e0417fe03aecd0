import { formatMoney, sumMoney } from '../../lib/money'
import { AmountField, Notice, Text } from '../../ui'
import { byDifference } from '../difference'

interface CountStepProps {
  esperado: number
  value: number | undefined
  onChange: (contado: number | undefined) => void
}

export function CountStep({ esperado, value, onChange }: CountStepProps) {
  const difference = sumMoney([value || 0, -esperado])
  const amount = formatMoney(Math.abs(difference))
  return (
    <>
      <Text>Paso 1: Ingresa la cantidad de dinero físico en efectivo que tienes en caja</Text>
      <Text color="textSecondary">Efectivo esperado: {formatMoney(esperado)}</Text>
      <AmountField large autoFocus aria-label="Efectivo contado" value={value} onChange={onChange} />
      <Notice
        color={byDifference(difference, { missing: 'danger', none: 'success', extra: 'success' })}
        icon={byDifference(difference, { missing: 'alert', none: 'check-circle', extra: 'alert' })}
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
