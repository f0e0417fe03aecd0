import { StyleSheet, View } from 'react-native'
import { Amount, Card, Figure, Figures, Link, Section, space, TearLine } from '../../ui'
import type { CashRecalculationSummary } from '../recalculo/summary'

interface TurnoCardProps {
  turno: CashRecalculationSummary
  /** Left out for users who may not change the till. */
  onAddFondo?: () => void
}

/** What should be in the till now, and what it comes from. */
export function TurnoCard({ turno, onAddFondo }: TurnoCardProps) {
  const { fondoInicial, totalGastos, comprasCaja } = turno
  return (
    <Card>
      <View style={styles.total}>
        <Section>Total acumulado en caja</Section>
        <Amount commas value={turno.totalEsperado} variant="displaySmall" />
      </View>
      <TearLine inset={0} />
      <Figures>
        <Figure icon="cash" label="Efectivo Esperado">
          <Amount commas value={turno.efectivoEsperado} />
        </Figure>
        <Figure icon="credit-card" label="Tarjetas Esperado">
          <Amount commas value={turno.tarjetaEsperado} />
        </Figure>
        <Figure icon="bank-transfer" label="Transferencias Esperado">
          <Amount commas value={turno.transferenciaEsperado} />
        </Figure>
        <Figure icon="cash-register" label="Fondo de Apertura">
          <Amount commas value={fondoInicial} color="textSecondary" />
          {fondoInicial === 0 && onAddFondo && (
            <Link label="Agregar fondo" color="orangeWarning" onPress={onAddFondo} />
          )}
        </Figure>
        <Figure icon="cash-minus" label="Gastos del Turno">
          <Amount commas value={-totalGastos} color={totalGastos > 0 ? 'danger' : 'text'} />
        </Figure>
        <Figure icon="cart-remove" label="Compras en Caja">
          <Amount commas value={-comprasCaja} color={comprasCaja > 0 ? 'danger' : 'text'} />
        </Figure>
      </Figures>
    </Card>
  )
}

const styles = StyleSheet.create({
  total: { alignItems: 'center', gap: space.xs, paddingTop: space.l, paddingHorizontal: space.l },
})
