import { StyleSheet, View } from 'react-native'
import { MetodoPagoField } from '../../customers/planes/MetodoPagoField'
import { plainMoney, toCents } from '../../lib/money'
import { AmountField, Card, Chip, Section, Sum, space, Text } from '../../ui'

/** What a customer gets back of what he has paid. */
export interface Reembolso {
  tipo: 'total' | 'parcial' | 'ninguno'
  /** Of a partial one. */
  monto: number | undefined
  metodo: string
  descontarDeCaja: boolean
}

export const amountOf = ({ tipo, monto = 0 }: Reembolso, abono: number): number =>
  tipo === 'total' ? abono : tipo === 'parcial' ? monto : 0

/** Nothing when it can be paid back. */
export function problemOf({ tipo, monto }: Reembolso, abono: number): string | undefined {
  // No comparison is true for what is no number.
  if (tipo !== 'parcial' || (monto! >= 0 && toCents(monto!) <= toCents(abono))) return undefined
  return `El monto a reembolsar debe ser entre $0 y el anticipo recibido (${plainMoney(abono)}).`
}

interface ReembolsoCardProps {
  /** What was paid. */
  abono: number
  isReturn: boolean
  value: Reembolso
  onChange: (changes: Partial<Reembolso>) => void
}

export function ReembolsoCard({ abono, isReturn, value, onChange }: ReembolsoCardProps) {
  const { tipo, monto, metodo, descontarDeCaja } = value
  const kinds = [
    { kind: 'total', label: `Reembolso Total (${plainMoney(abono)})` },
    { kind: 'parcial', label: 'Reembolso Parcial' },
    { kind: 'ninguno', label: 'Sin Reembolso' },
  ] as const
  return (
    <Card padded style={styles.card}>
      <Section>{isReturn ? 'Reembolso al Cliente' : 'Gestión de Anticipo Cobrado'}</Section>
      <Sum label={isReturn ? 'Total cobrado previamente:' : 'Anticipo previo recibido:'} value={abono} />
      <View style={styles.chips}>
        {kinds.map(({ kind, label }) => (
          <Chip key={kind} label={label} selected={kind === tipo} onPress={() => onChange({ tipo: kind })} />
        ))}
      </View>
      {tipo === 'parcial' && (
        <AmountField
          label="Monto a Devolver al Cliente ($)"
          value={monto}
          onChange={(monto) => onChange({ monto })}
          hint={`Retención para el taller (revisión): ${plainMoney(Math.max(0, abono - (monto || 0)))}`}
        />
      )}
      {tipo !== 'ninguno' && (
        <>
          <MetodoPagoField
            label="Método de Devolución"
            value={metodo}
            // Only cash lies in the till.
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
