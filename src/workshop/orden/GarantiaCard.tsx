import { StyleSheet, View } from 'react-native'
import { cloudNow } from '../../database/cloud/cloudTime'
import { fechaVencimientoGarantia, isGarantiaVigente, type OrdenServicio } from '../../database/tables'
import { formatDateTime12h } from '../../lib/dates'
import { useCloudNow } from '../../session/useCloudNow'
import { Card, SecondAction, space, Text } from '../../ui'
import { GarantiaBadge } from '../lista/GarantiaBadge'

interface GarantiaCardProps {
  orden: OrdenServicio
  /** The device is to be repaired once more. */
  onReceive: () => void
  /** The customer gives it back for his money. */
  onReturn: () => void
}

/** The warranty of a delivered device, if it has one, and what can be done when the customer comes back with it. */
export function GarantiaCard({ orden, onReceive, onReturn }: GarantiaCardProps) {
  const { fechaEntrega } = orden
  // Only draws the card anew, like the badge in it: the moment that it gives lies up to a minute back.
  useCloudNow()
  const end = fechaVencimientoGarantia(orden)
  return (
    <Card padded style={styles.card}>
      <GarantiaBadge {...orden} />
      {!!fechaEntrega && (
        // Each moment stays whole.
        <View style={styles.dates}>
          <Text variant="bodySmall" color="textSecondary">
            Entregado: {formatDateTime12h(fechaEntrega)}
            {end && ' • '}
          </Text>
          {end && (
            <Text variant="bodySmall" color="textSecondary">
              Vence: {formatDateTime12h(end)}
            </Text>
          )}
        </View>
      )}
      <SecondAction
        icon="tools"
        color="primary"
        label={isGarantiaVigente(orden, cloudNow()) ? 'Recibir en Garantía' : 'Recibir de Nuevo'}
        onPress={onReceive}
      />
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
