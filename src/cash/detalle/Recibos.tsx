import { StyleSheet, View } from 'react-native'
import { methodName } from '../../ledger/documents/methodName'
import { formatDateTime, formatTime } from '../../lib/dates'
import { sumMoney } from '../../lib/money'
import { Amount, Badge, Card, Figure, type IconName, ListScreen, Row, space, Text } from '../../ui'
import type { CorteListProps } from './Movimientos'

/** The expenses of the shift. */
export const Gastos = ({ page, notes, detail: { gastos } }: CorteListProps) => (
  <ListScreen
    {...page}
    header={
      <>
        {notes}
        <Total label="Total de Gastos del Turno" value={-sumMoney(gastos.map(({ importe }) => importe))} />
      </>
    }
    items={gastos}
    cards
    empty={{ icon: 'receipt-text-outline', title: 'No se registraron gastos operativos en este turno' }}
    renderItem={({ nombre, importe, fecha }) => (
      <Recibo
        badge="Gasto Operativo"
        icon="cash-minus"
        title={nombre}
        subtitle={`Registrado el ${formatDateTime(fecha)}`}
        fecha={fecha}
        amount={-importe}
      />
    )}
  />
)

/** The instalments that customers have paid. */
export const Abonos = ({ page, notes, detail: { abonos } }: CorteListProps) => (
  <ListScreen
    {...page}
    header={
      <>
        {notes}
        <Total label="Total de Abonos Recibidos" value={sumMoney(abonos.map(({ monto }) => monto))} />
      </>
    }
    items={abonos}
    cards
    empty={{ icon: 'credit-card-plus-outline', title: 'No se registraron abonos en este turno' }}
    renderItem={({ clienteNombre, metodoPago, monto, fecha }) => (
      <Recibo
        badge={monto < 0 ? 'Devuelto al Cliente' : 'Abono a Cuenta'}
        icon={monto < 0 ? 'cash-refund' : 'credit-card-check'}
        title={clienteNombre ?? 'Cliente'}
        subtitle={`Método: ${methodName(metodoPago)}`}
        fecha={fecha}
        amount={monto}
      />
    )}
  />
)

/** What was put in or taken out by hand. */
export const Ajustes = ({ page, notes, detail: { ajustes } }: CorteListProps) => (
  <ListScreen
    {...page}
    header={notes}
    items={ajustes}
    cards
    empty={{
      icon: 'tune-vertical',
      title: 'No se realizaron ingresos ni retiros manuales en este turno',
    }}
    renderItem={({ tipo, concepto, monto, fecha }) => {
      const isIngreso = tipo === 'ingreso'
      return (
        <Recibo
          badge={isIngreso ? 'Ingreso Manual' : 'Retiro Manual'}
          icon={isIngreso ? 'cash-plus' : 'cash-minus'}
          title={concepto}
          subtitle={`Registrado el ${formatDateTime(fecha)}`}
          fecha={fecha}
          amount={isIngreso ? monto : -monto}
        />
      )
    }}
  />
)

const colorOf = (amount: number) => (amount > 0 ? 'success' : 'danger')

const Total = ({ label, value }: { label: string; value: number }) => (
  <Figure tile="paper" label={label}>
    <Amount commas signed value={value} variant="titleLarge" />
  </Figure>
)

interface ReciboProps {
  badge: string
  icon: IconName
  title: string
  subtitle: string
  fecha: number
  /** Below 0 when money went out. */
  amount: number
}

const Recibo = ({ badge, icon, title, subtitle, fecha, amount }: ReciboProps) => (
  <Card>
    <View style={styles.head}>
      <Badge label={badge} icon={icon} color={colorOf(amount)} />
      <Text variant="bodySmall" color="textSecondary">
        {formatTime(fecha)}
      </Text>
    </View>
    <Row title={title} subtitle={subtitle} right={<Amount commas signed value={amount} />} />
  </Card>
)

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.l,
    paddingTop: space.m,
  },
})
