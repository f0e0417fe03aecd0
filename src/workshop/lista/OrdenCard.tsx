import { type ComponentProps, memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { type RowPlace, useLiveRow } from '../../database/live/useLiveRows'
import { formatFolioTaller } from '../../database/tables'
import { isUnpriced, priceOf, repairBalance } from '../../ledger/repairs/repairBalance'
import { repairState } from '../../ledger/repairs/repairStates'
import { formatDayAndMonth } from '../../lib/dates'
import { plainMoney } from '../../lib/money'
import { useCloudNow } from '../../session/useCloudNow'
import {
  Badge,
  type ColorName,
  DocumentCard,
  Icon,
  type IconName,
  space,
  Text,
  Thumbnail,
  UnreadCard,
} from '../../ui'
import { navigate } from '../../ui/navigation'
import { getPrioridadOrden } from '../prioridad'
import { GarantiaBadge } from './GarantiaBadge'
import type { OrdenRow } from './ordenesQueries'

/** A device in the workshop: whose it is, what it lacks, how urgent it is and what is owed for it. */
export const OrdenCard = memo(function OrdenCard({ place }: { place: RowPlace<OrdenRow> }) {
  const { data: orden, error } = useLiveRow(place)
  const now = useCloudNow()
  if (!orden) return <UnreadCard error={error} style={styles.unread} />
  const { estado, tipoEquipo, modelo, color } = orden
  const state = repairState(orden)
  const prioridad = getPrioridadOrden(orden, now)
  const hasPhotos = estado !== 'entregado' && orden.fotoCount > 0
  const isUrgent = prioridad.tipo !== 'cerrado' && prioridad.tipo !== 'sin_fecha'
  return (
    <DocumentCard
      color={state.color}
      band={bandOf(orden)}
      onPress={() => navigate('DetalleOrdenTaller', { ordenId: orden.id })}
    >
      <View style={styles.content}>
        <View style={styles.line}>
          <Text variant="titleMedium">{formatFolioTaller(orden)}</Text>
          <Text variant="bodySmall" color="textSecondary" style={styles.grow}>
            {orden.fechaIngreso ? formatDayAndMonth(orden.fechaIngreso) : ''}
          </Text>
          <Badge {...state} />
        </View>
        <View style={styles.line}>
          <Thumbnail picture={orden.foto} icon="tools" size={58} />
          <View style={styles.grow}>
            <Text variant="titleSmall" numberOfLines={1}>
              {tipoEquipo} {modelo}
            </Text>
            {!!color && (
              <Text variant="bodySmall" color="textSecondary" numberOfLines={1}>
                Color: {color}
              </Text>
            )}
            <Detail icon="account-outline" text={orden.clienteNombre} />
            <Detail icon="wrench-outline" text={orden.fallaReportada} color="orangeWarning" />
          </View>
        </View>
        {(isUrgent || hasPhotos || estado === 'entregado') && (
          <View style={styles.badges}>
            {isUrgent && <Badge icon={prioridad.icon} label={prioridad.badgeLabel} color={prioridad.color} />}
            <GarantiaBadge {...orden} compact />
            {hasPhotos && <Badge icon="camera" label={String(orden.fotoCount)} color="blueVibrant" />}
          </View>
        )}
      </View>
    </DocumentCard>
  )
})

function bandOf(orden: OrdenRow): ComponentProps<typeof DocumentCard>['band'] {
  if (isUnpriced(orden)) return { label: 'Por cotizar (Revisión)', color: 'primary' }
  const { paid, owed, inFavour, isSettled } = repairBalance(orden, orden.paidInAbonos)
  const label = `Total: ${plainMoney(priceOf(orden, paid))}`
  if (owed > 0) return { label, note: `Resta: ${plainMoney(owed)}`, color: 'orangeWarning' }
  if (inFavour > 0) return { label, note: `A favor: ${plainMoney(inFavour)}`, color: 'orangeWarning' }
  // Nothing is owed for a cancelled repair either, or one without a price, but neither was paid.
  return isSettled ? { label, note: 'Liquidado', color: 'success' } : { label, color: 'textSecondary' }
}

const Detail = ({
  icon,
  text,
  color = 'textSecondary',
}: {
  icon: IconName
  text: string
  color?: ColorName
}) => (
  <View style={styles.detail}>
    <Icon name={icon} size={16} color={color} />
    <Text variant="bodySmall" color={color} numberOfLines={1} style={styles.grow}>
      {text}
    </Text>
  </View>
)

const styles = StyleSheet.create({
  unread: { height: 190 },
  content: { gap: space.s, padding: space.m },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  grow: { flex: 1, minWidth: 0 },
  detail: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  badges: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
})
