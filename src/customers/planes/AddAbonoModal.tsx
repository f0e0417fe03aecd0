import { StyleSheet } from 'react-native'
import { cloudNow } from '../../database/cloud/cloudTime'
import { problemOfPlan } from '../../ledger/plans/paymentPlan'
import { Amount, AmountField, Card, Chip, DateField, FormSheet, Notice, Section, space } from '../../ui'
import type { ScreenProps } from '../../ui/navigation'
import { MetodoPagoField } from './MetodoPagoField'
import { useAddAbonoLogic } from './useAddAbonoLogic'

/** Takes an instalment on a payment plan. */
export function AddAbonoModal({ route }: ScreenProps<'AddAbonoModal'>) {
  const { form, balance, problem, monto, setMonto, metodoPago, setMetodoPago, fecha, setFecha } =
    useAddAbonoLogic(route.params.movimientoId)
  const closed = balance && problemOfPlan(balance)
  return (
    <FormSheet
      form={form}
      icon="cash"
      title="Registrar Abono"
      subtitle="Abona al saldo pendiente de la transacción"
      action="Confirmar Abono"
      missing={{ title: 'No se encontró la venta' }}
    >
      {balance && (
        <Card padded style={styles.balance}>
          <Section>SALDO PENDIENTE ACTUAL</Section>
          <Amount value={balance.owed} variant="displaySmall" />
          {balance.isOpen && <Chip label="Abonar total restante" onPress={() => setMonto(balance.owed)} />}
        </Card>
      )}
      {closed && <Notice color="orangeWarning">{closed.message}</Notice>}
      <Section>DETALLES DEL ABONO</Section>
      <AmountField
        label="Monto a abonar"
        required
        large
        autoFocus
        value={monto}
        onChange={setMonto}
        error={problem?.hint}
      />
      <MetodoPagoField label="Método de pago" value={metodoPago} onChange={setMetodoPago} others />
      <DateField label="Fecha del abono" value={fecha} onChange={setFecha} to={cloudNow()} />
    </FormSheet>
  )
}

const styles = StyleSheet.create({
  balance: { alignItems: 'center', gap: space.xs },
})
