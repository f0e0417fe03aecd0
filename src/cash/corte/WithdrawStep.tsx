import { StyleSheet } from 'react-native'
import { formatMoney } from '../../lib/money'
import { AmountField, Card, Divider, Sum, space, Text } from '../../ui'
import { fondoRestante } from './saveCorte'

interface WithdrawStepProps {
  contado: number
  value: number | undefined
  onChange: (retirado: number | undefined) => void
}

export function WithdrawStep({ contado, value, onChange }: WithdrawStepProps) {
  const montoRetirado = value || 0
  return (
    <>
      <Text>Paso 2: ¿Cuánto efectivo vas a retirar de la caja?</Text>
      <Text color="textSecondary">Efectivo físico disponible: {formatMoney(contado)}</Text>
      <AmountField large autoFocus aria-label="Monto a retirar" value={value} onChange={onChange} />
      <Card padded style={styles.sums}>
        <Sum label="Efectivo contado:" value={contado} />
        <Sum label="Monto a retirar:" value={-montoRetirado} color="danger" />
        <Divider />
        <Sum
          label="Fondo que se queda en caja:"
          value={Math.max(0, fondoRestante({ contadoEfectivo: contado, montoRetirado }))}
          color="success"
        />
      </Card>
    </>
  )
}

const styles = StyleSheet.create({ sums: { gap: space.s } })
