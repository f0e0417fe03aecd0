import { StyleSheet, View } from 'react-native'
import { formatDateTime } from '../../lib/dates'
import { lookUp } from '../../lib/lookUp'
import { bold, Circle, type ColorName, Icon, type IconName, space, Text, Touch, useTones } from '../../ui'
import type { InboxEntry } from './useNotificationsStore'

const looks: Record<InboxEntry['tipo'], { icon: IconName; color: ColorName }> = {
  info: { icon: 'information', color: 'primary' },
  success: { icon: 'check-circle', color: 'success' },
  warning: { icon: 'alert', color: 'orangeWarning' },
  error: { icon: 'alert-circle', color: 'danger' },
}

interface NotificationRowProps {
  entry: InboxEntry
  /** Opens what the notice is about. */
  isLink: boolean
  onPress: () => void
}

export function NotificationRow({ entry, isLink, onPress }: NotificationRowProps) {
  const { titulo, mensaje, tipo, happenedAt, leida } = entry
  const fecha = happenedAt ?? entry.fecha
  const { primary } = useTones()
  return (
    <Touch onPress={onPress} style={styles.row}>
      {!leida && <View style={[styles.stripe, { backgroundColor: primary.solid }]} />}
      <Circle {...(lookUp(looks, tipo) ?? looks.info)} />
      <View style={styles.words}>
        <Text variant="titleSmall" style={bold}>
          {titulo || 'Notificación'}
        </Text>
        {!!mensaje && <Text variant="bodyMedium">{mensaje}</Text>}
        {isMoment(fecha) && (
          <Text variant="bodySmall" color="textSecondary">
            {formatDateTime(fecha)}
          </Text>
        )}
      </View>
      {!leida && (
        <View role="img" aria-label="Sin leer" style={[styles.dot, { backgroundColor: primary.solid }]} />
      )}
      {isLink && <Icon name="chevron-right" color="textSecondary" />}
    </Touch>
  )
}

/** Entries of older versions may lack their time. */
const isMoment = (fecha: number) => !!fecha && !Number.isNaN(new Date(fecha).getTime())

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
  },
  stripe: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 4 },
  words: { flex: 1, gap: 2 },
  dot: { width: 10, height: 10, borderRadius: 5 },
})
