import { StyleSheet, View } from 'react-native'
import { toClosedShift } from '../../ledger/shifts/cuts'
import { formatDateTime } from '../../lib/dates'
import { formatMoney } from '../../lib/money'
import { Amount, Badge, Card, Divider, Figure, Figures, Icon, Row, space, Text, Touch } from '../../ui'
import { navigate } from '../../ui/navigation'
import type { CorteRow } from '../cajaQueries'
import { byDifference, differenceColor } from '../difference'
import { CambioNotice } from './CambioNotice'

/** A cut in the list of a store's cuts. Opens its details. */
export function CorteCard({ corte }: { corte: CorteRow }) {
  const { comentarios } = corte
  const { esperadoEfectivo, discrepancia, cambio } = toClosedShift(corte)
  const difference = formatMoney(discrepancia)
  return (
    <Touch onPress={() => navigate('DetalleCorte', { corteId: corte.id })}>
      <Card>
        <Row
          title={formatDateTime(corte.fechaCorte)}
          subtitle={`Cajero: ${corte.cajeroId}`}
          right={
            <Badge
              label={byDifference(discrepancia, {
                missing: `${difference} faltante`,
                none: 'Sin diferencia',
                extra: `${difference} sobrante`,
              })}
              color={differenceColor(discrepancia)}
            />
          }
        />
        <Divider />
        <Figures>
          <Figure label="Esperado efectivo">
            <Amount commas value={esperadoEfectivo} />
          </Figure>
          <Figure label="Contado efectivo">
            <Amount commas value={corte.contadoEfectivo} />
          </Figure>
          <Figure label="Retirado">
            <Amount commas value={corte.montoRetirado} />
          </Figure>
          <Figure label="Dejado en caja">
            <Amount commas value={corte.fondoRestante} />
          </Figure>
        </Figures>
        <Divider />
        {cambio !== 0 && <CambioNotice cambio={cambio} />}
        {!!comentarios && (
          <Text variant="bodySmall" color="textSecondary" numberOfLines={2} style={styles.note}>
            💬 {comentarios}
          </Text>
        )}
        <View style={styles.foot}>
          <Text variant="labelMedium" color="primary">
            Ver resumen extendido
          </Text>
          <Icon name="chevron-right" size={20} color="primary" />
        </View>
      </Card>
    </Touch>
  )
}

const styles = StyleSheet.create({
  note: { paddingHorizontal: space.l, paddingTop: space.m },
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    minHeight: 44,
    paddingHorizontal: space.l,
  },
})
