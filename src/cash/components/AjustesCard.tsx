import { StyleSheet } from 'react-native'
import type { CajaAjuste } from '../../database/tables'
import { formatDateTime } from '../../lib/dates'
import { Amount, Card, Row, Rows, SecondAction, space, Text } from '../../ui'

interface AjustesCardProps {
  ajustes?: CajaAjuste[]
  /** Shows older ones; missing when all are shown. */
  onMore?: () => void
}

/** What was put into the till or taken out by hand, newest first. */
export const AjustesCard = ({ ajustes, onMore }: AjustesCardProps) => (
  <Card title="Movimientos Manuales del Turno">
    {ajustes?.length === 0 && (
      <Text variant="bodyMedium" color="textSecondary" style={styles.none}>
        No se han registrado ingresos ni retiros en este turno.
      </Text>
    )}
    <Rows inset={16}>
      {ajustes?.map(({ id, tipo, monto, concepto, fecha }) => (
        <Row
          key={id}
          short
          title={concepto}
          subtitle={formatDateTime(fecha)}
          right={<Amount commas signed value={tipo === 'ingreso' ? monto : -monto} />}
        />
      ))}
    </Rows>
    {onMore && <SecondAction label="Ver más" color="primary" onPress={onMore} style={styles.more} />}
  </Card>
)

const styles = StyleSheet.create({
  none: { paddingHorizontal: space.l, paddingBottom: space.l, fontStyle: 'italic', textAlign: 'center' },
  more: { margin: space.l },
})
