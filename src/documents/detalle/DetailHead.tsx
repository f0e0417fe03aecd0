import { StyleSheet, View } from 'react-native'
import { formatDocumentNumber, isReturnWithoutMoney, refundInfo } from '../../database/tables'
import { showsCosts } from '../../ledger/documents/documentKinds'
import { methodName } from '../../ledger/documents/methodName'
import { balanceOf } from '../../ledger/plans/paymentPlan'
import { formatDate, formatLongDate, formatTime24h } from '../../lib/dates'
import { formatMoney } from '../../lib/money'
import { usePermissions } from '../../session/business/permissions'
import { Amount, Card, Circle, Fact, Facts, Notice, SecondAction, space, TearLine, Text } from '../../ui'
import { navigate } from '../../ui/navigation'
import { lookOf } from '../lista/documentLook'
import type { DocumentDetail } from './detalleQueries'

interface DetailHeadProps {
  detail: DocumentDetail
  onHistory: () => void
}

/** The type, total, date, author and payment of a document. */
export function DetailHead({ detail: { documento, records }, onHistory }: DetailHeadProps) {
  const { precios_compra_ver } = usePermissions()
  const { kind, title, longTitle, icon, color } = lookOf(documento)
  const { costoTotal, fechaEdicion, editadoPorNombre, metodoPago } = documento
  const { owed, isOpen } = balanceOf(records)
  const isRefund = kind === 'devolucion' && costoTotal < 0
  const refund = refundInfo(documento)
  const movesMoney =
    ['venta', 'taller', 'compra', 'devolucion'].includes(kind) && !isReturnWithoutMoney(documento)
  return (
    <Card padded style={styles.card}>
      <View style={styles.head}>
        <Circle icon={icon} color={color} size={60} />
        <View style={styles.title}>
          <Text variant="titleLarge" role="heading">
            {longTitle ?? title}
          </Text>
          <Text color="textSecondary">{formatDocumentNumber(documento)}</Text>
        </View>
        {showsCosts(kind) && !precios_compra_ver ? (
          <Text variant="displaySmall">---</Text>
        ) : (
          <Amount value={costoTotal} variant="displaySmall" signed={kind === 'devolucion'} />
        )}
      </View>
      {isOpen && !documento.isDeleted && (
        <Notice
          color="orangeWarning"
          icon="clock-outline"
          action={{
            label: 'Ver plan',
            onPress: () => navigate('PlanesDePagoDetalle', { movimientoId: documento.id }),
          }}
        >{`Saldo Pendiente: ${formatMoney(owed)}`}</Notice>
      )}
      <TearLine />
      <Facts>
        <Fact
          label="Fecha de creación:"
          value={`${formatLongDate(documento.fecha)} • ${formatTime24h(documento.fecha)}`}
        />
        <Fact label="Creado por:" value={documento.creadoPorNombre || 'No registrado'} />
        {!!editadoPorNombre && (
          <Fact
            label="Editado por:"
            value={editadoPorNombre}
            note={fechaEdicion ? `(${formatDate(fechaEdicion)} • ${formatTime24h(fechaEdicion)})` : undefined}
          />
        )}
        {movesMoney && (
          <Fact
            label={isRefund ? 'Método de Reembolso:' : 'Método de Pago:'}
            value={methodName(metodoPago) || 'No registrado'}
          />
        )}
        {isRefund && (
          <Fact label="Dinero Reembolsado:" value={formatMoney(refund.montoReembolsado)} color="danger" />
        )}
        {isRefund && movesMoney && metodoPago === 'efectivo' && (
          <Fact
            label="Descontado de Caja:"
            value={refund.descontarCaja ? 'Sí' : 'No'}
            color={refund.descontarCaja ? 'success' : 'danger'}
          />
        )}
      </Facts>
      <SecondAction icon="history" color="primary" label="Ver historial de cambios" onPress={onHistory} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.l },
  head: { alignItems: 'center', gap: space.m },
  title: { flexDirection: 'row', alignItems: 'baseline', gap: space.s },
})
