import { StyleSheet, View } from 'react-native'
import { formatFolioTaller, type OrdenServicio } from '../../database/tables'
import { returnedNote } from '../../ledger/documents/returnedGoods'
import { repairState } from '../../ledger/repairs/repairStates'
import { Badge, Card, Fact, Facts, Icon, Link, Row, Rows, space, Text } from '../../ui'
import { navigate } from '../../ui/navigation'
import { Charge } from './Charge'
import { ExchangedCard } from './ExchangedCard'
import type { PlanDetail } from './usePlanesDePagoDetalleLogic'

/** What the customer pays for: goods, a repair with its parts, or what somebody noted. */
export const ChargesCard = ({
  plan: { venta, lines, exchanged, exchangePayments, nota, orden, total },
}: {
  plan: PlanDetail
}) => (
  <>
    {orden && <OrdenCard orden={orden} />}
    {lines.length > 0 && (
      <Card title={`Productos (${venta.unidadesTotales})`}>
        <Rows inset={16}>
          {lines.map(({ id, nombre, componentes, cantidad, precioUnitario, devuelto }) => (
            <Charge
              key={id}
              nombre={nombre ?? 'Artículo Desconocido'}
              componentes={componentes}
              cantidad={`${cantidad}`}
              precio={precioUnitario}
              importe={cantidad * precioUnitario}
              nota={returnedNote(devuelto)}
            />
          ))}
          {!!nota && <Row left={<Icon name="note-text-outline" />} title="Nota" subtitle={nota} />}
        </Rows>
      </Card>
    )}
    <ExchangedCard goods={exchanged} payments={exchangePayments} />
    {!orden && !lines.length && (
      <Card title="Motivo del Cobro">
        <Charge
          nombre={venta.comentarios || 'Servicio o Venta Especial'}
          cantidad="1 concepto"
          precio={total}
          importe={total}
        />
      </Card>
    )}
  </>
)

function OrdenCard({ orden }: { orden: OrdenServicio }) {
  const { tipoEquipo, modelo, color, fallaReportada, observaciones, accesorios } = orden
  return (
    <Card title="Motivo del Cobro / Servicio de Taller" padded>
      <View style={styles.orden}>
        <View style={styles.head}>
          <View style={styles.grow}>
            <Text variant="titleSmall">Orden de Taller {formatFolioTaller(orden)}</Text>
            <Text variant="bodySmall" color="textSecondary">
              {tipoEquipo} {modelo}
              {color && ` (${color})`}
            </Text>
          </View>
          <Badge {...repairState(orden)} />
        </View>
        <Facts>
          <Fact label="Falla:" value={fallaReportada} />
          {!!observaciones && <Fact label="Notas:" value={observaciones} />}
          {!!accesorios && <Fact label="Accesorios:" value={accesorios} />}
        </Facts>
        <Link
          label="Ver Recibo Completo de Taller"
          onPress={() => navigate('DetalleOrdenTaller', { ordenId: orden.id })}
        />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  orden: { gap: space.m },
  head: { flexDirection: 'row', gap: space.m },
  grow: { flex: 1 },
})
