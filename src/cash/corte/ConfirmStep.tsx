import { formatMoney, sumMoney } from '../../lib/money'
import { Card, Fact, Facts, Text, TextField } from '../../ui'
import { byDifference, differenceColor } from '../difference'
import { type Conteo, fondoRestante } from './saveCorte'

interface ConfirmStepProps {
  esperado: number
  conteo: Conteo
  onChangeComentarios: (comentarios: string) => void
}

export function ConfirmStep({ esperado, conteo, onChangeComentarios }: ConfirmStepProps) {
  const difference = sumMoney([conteo.contadoEfectivo, -esperado])
  const amount = formatMoney(difference)
  return (
    <>
      <Text>Paso 3: Notas adicionales y confirmación</Text>
      <TextField
        multiline
        numberOfLines={4}
        aria-label="Comentarios"
        placeholder="Agrega comentarios sobre discrepancias o aclaraciones del arqueo..."
        value={conteo.comentarios}
        onChangeText={onChangeComentarios}
      />
      <Card padded title="Resumen del Arqueo">
        <Facts>
          <Fact label="Efectivo esperado:" value={formatMoney(esperado)} />
          <Fact label="Efectivo contado:" value={formatMoney(conteo.contadoEfectivo)} />
          <Fact
            label="Diferencia:"
            value={byDifference(difference, { missing: amount, none: 'Sin diferencia', extra: `+${amount}` })}
            color={differenceColor(difference)}
          />
          <Fact label="Retiro de caja:" value={formatMoney(conteo.montoRetirado)} />
          <Fact label="Fondo restante en caja:" value={formatMoney(fondoRestante(conteo))} color="success" />
        </Facts>
      </Card>
    </>
  )
}
