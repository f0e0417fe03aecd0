import { StyleSheet, View } from 'react-native'
import { balanceOf } from '../../ledger/plans/paymentPlan'
import { formatDate } from '../../lib/dates'
import { counted } from '../../lib/text'
import { Allowed } from '../../session/business/Allowed'
import { usePermissions } from '../../session/business/permissions'
import { useChangeableStores, useStoreLabels } from '../../session/tiendas/tiendasQueries'
import { Amount, Badge, Figure, ListScreen, Row, space, Text } from '../../ui'
import { goBack, navigate, type ScreenProps } from '../../ui/navigation'
import { planColors } from '../planes/PlanCard'
import { useTransaccionesCliente } from './useTransaccionesCliente'

export function TransaccionesClienteScreen({ route }: ScreenProps<'TransaccionesCliente'>) {
  const { clienteId, clienteNombre } = route.params
  const title = `Ventas - ${clienteNombre || 'Cliente'}`
  return (
    <Allowed anyOf={['ventas_ver']} title={title} text="No tienes permisos para ver ventas.">
      <Transacciones clienteId={clienteId} title={title} />
    </Allowed>
  )
}

type Sales = ReturnType<typeof useTransaccionesCliente>

/** What a customer has bought, and what he still owes for it. */
function Transacciones({ clienteId, title }: { clienteId: string; title: string }) {
  const { sales, ...totals } = useTransaccionesCliente(clienteId)
  const storeOf = useStoreLabels()
  const isChangeable = useChangeableStores()
  const { ventas_editar } = usePermissions()
  return (
    <ListScreen
      title={title}
      onBack={goBack}
      header={!!sales.data?.length && <Totals {...totals} count={sales.data.length} />}
      read={sales}
      empty={{
        icon: 'receipt-text-outline',
        title: 'Sin transacciones',
        text: 'Este cliente no tiene ventas registradas aún.',
      }}
      inset={16}
      renderItem={(sale) => (
        <SaleRow
          sale={sale}
          tienda={storeOf(sale.tiendaId)}
          canEdit={ventas_editar && isChangeable(sale.tiendaId)}
        />
      )}
    />
  )
}

const Totals = ({
  totalVentas,
  totalPendiente,
  count,
}: Pick<Sales, 'totalVentas' | 'totalPendiente'> & { count: number }) => (
  <View style={styles.totals}>
    <Figure tile="primary" label="Total en ventas">
      <Amount value={totalVentas} variant="titleLarge" />
      <Text variant="bodySmall" color="textSecondary">
        {counted(count, 'transacción', 'transacciones')}
      </Text>
    </Figure>
    {totalPendiente > 0 && (
      <Figure tile="orangeWarning" label="Total Pendiente">
        <Amount value={totalPendiente} variant="titleLarge" />
      </Figure>
    )}
  </View>
)

interface SaleRowProps {
  sale: NonNullable<Sales['sales']['data']>[number]
  /** The name of its store, where there are several. */
  tienda?: string
  canEdit: boolean
}

function SaleRow({ sale, tienda, canEdit }: SaleRowProps) {
  const { id, numeroDocumento, fecha, total } = sale
  const { owed, estado, isOpen } = balanceOf(sale)
  return (
    <Row
      title={`#${numeroDocumento || id.slice(0, 8).toUpperCase()}`}
      subtitle={[formatDate(fecha), tienda].filter(Boolean).join(' · ')}
      tag={
        sale.waitsForPrice ? (
          <Badge label="Por cotizar" color="primary" />
        ) : (
          <Badge label={estado} color={planColors[estado]} />
        )
      }
      right={<Amount value={isOpen ? owed : total} />}
      chevron
      // An open debt opens its payment plan, where it is paid, in any store. Other sales open their
      // editor, or what they were where the user may not change them.
      onPress={() =>
        navigate(isOpen ? 'PlanesDePagoDetalle' : canEdit ? 'NuevaVenta' : 'DetallesDeMovimiento', {
          movimientoId: id,
        })
      }
    />
  )
}

const styles = StyleSheet.create({ totals: { flexDirection: 'row', gap: space.m } })
