import { StyleSheet, View } from 'react-native'
import { fechaVencimientoGarantia, type OrdenServicio } from '../../database/tables'
import { formatDateTime12h } from '../../lib/dates'
import { Card, SecondAction, space, Text } from '../../ui'
import { GarantiaBadge } from '../lista/GarantiaBadge'

/** A delivered device: how long it may come back, and the way back. */
export function GarantiaCard({ orden, onReturn }: { orden: OrdenServicio; onReturn: () => void }) {
  const { fechaEntrega } = orden
  const end = fechaVencimientoGarantia(orden)
  return (
    <Card padded style={styles.card}>
      <GarantiaBadge {...orden} />
      {fechaEntrega && end && (
        // Each moment stays whole.
        <View style={styles.dates}>
          <Text variant="bodySmall" color="textSecondary">
            Entregado: {formatDateTime12h(fechaEntrega)} •{' '}
          </Text>
          <Text variant="bodySmall" color="textSecondary">
            Vence: {formatDateTime12h(end)}
          </Text>
        </View>
      )}
      <SecondAction
        icon="undo-variant"
        color="danger"
        label="Aplicar Devolución del Equipo"
        onPress={onReturn}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.m },
  dates: { flexDirection: 'row', flexWrap: 'wrap' },
})
