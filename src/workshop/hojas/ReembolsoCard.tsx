import { StyleSheet, View } from 'react-native'
import { MetodoPagoField } from '../../customers/planes/MetodoPagoField'
import { problemOfRefund } from '../../ledger/repairs/repairEvents'
import { plainMoney, sumMoney } from '../../lib/money'
import { AmountField, Card, Chip, Section, Sum, space, Text } from '../../ui'

/** What a customer gets back of what he has paid. */
export interface Reembolso {
  tipo: 'total' | 'parcial' | 'ninguno'
  /** Of a partial one. */
  monto: number | undefined
  metodo: string
  descontarDeCaja: boolean
}

/** The refund before anybody chooses: what is left of the money for the last repair, see `leftOfLastRepair`. */
export function proposeReembolso(refundable: number, leftOfLast: number): Reembolso {
  const monto = Math.min(refundable, leftOfLast)
  return {
    tipo: monto === refundable ? 'total' : monto > 0 ? 'parcial' : 'ninguno',
    monto,
    metodo: 'Efectivo',
    descontarDeCaja: true,
  }
}

export const amountOf = ({ tipo, monto = 0 }: Reembolso, refundable: number): number =>
  tipo === 'total' ? refundable : tipo === 'parcial' ? monto : 0

/** Why this much can't be paid back; undefined when it can. */
export const problemOf = ({ tipo, monto }: Reembolso, refundable: number): string | undefined =>
  tipo === 'parcial' ? problemOfRefund(monto, refundable) : undefined

interface ReembolsoCardProps {
  /** What was paid. */
  abono: number
  /** What is left of it to pay back. */
  refundable: number
  isReturn: boolean
  value: Reembolso
  onChange: (changes: Partial<Reembolso>) => void
}

export function ReembolsoCard({ abono, refundable, isReturn, value, onChange }: ReembolsoCardProps) {
  const { tipo, monto, metodo, descontarDeCaja } = value
  const kinds = [
    { kind: 'total', label: `Reembolso Total (${plainMoney(refundable)})` },
    { kind: 'parcial', label: 'Reembolso Parcial' },
    { kind: 'ninguno', label: 'Sin Reembolso' },
  ] as const
  return (
    <Card padded style={styles.card}>
      <Section>{isReturn ? 'Reembolso al Cliente' : 'Gestión de Anticipo Cobrado'}</Section>
      <Sum label={isReturn ? 'Total cobrado previamente:' : 'Anticipo previo recibido:'} value={abono} />
      {refundable < abono && (
        <Sum label="Ya reembolsado por refacciones:" value={sumMoney([refundable, -abono])} />
      )}
      <View style={styles.chips}>
        {kinds.map(({ kind, label }) => (
          <Chip
            key={kind}
            label={label}
            selected={kind === tipo}
            // A second tap must not replace what was typed.
            onPress={() => kind !== tipo && onChange({ tipo: kind, monto: refundable })}
          />
        ))}
      </View>
      {tipo === 'parcial' && (
        <AmountField
          label="Monto a Devolver al Cliente ($)"
          value={monto}
          onChange={(monto) => onChange({ monto })}
          hint={`Retención para el taller (revisión): ${plainMoney(Math.max(0, refundable - (monto || 0)))}`}
        />
      )}
      {tipo !== 'ninguno' && (
        <>
          <MetodoPagoField
            label="Método de Devolución"
            value={metodo}
            // The till holds only cash: other refunds come from elsewhere, unless the user chooses the till.
            onChange={(metodo) => onChange({ metodo, descontarDeCaja: metodo === 'Efectivo' })}
          />
          <View>
            <Text variant="labelMedium">Origen del Dinero *</Text>
            <View style={styles.chips}>
              <Chip
                label="🏪 Descontar de Caja"
                selected={descontarDeCaja}
                onPress={() => onChange({ descontarDeCaja: true })}
              />
              <Chip
                label="💳 Fondos externos"
                selected={!descontarDeCaja}
                onPress={() => onChange({ descontarDeCaja: false })}
              />
            </View>
            <Text variant="bodySmall" color="primary">
              {descontarDeCaja
                ? 'ℹ️ Se registrará automáticamente como salida de Caja / Gastos.'
                : 'ℹ️ Se devolverá de fondos externos. NO se descontará de la Caja.'}
            </Text>
          </View>
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.m },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
})
