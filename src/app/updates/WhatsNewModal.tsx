import { StyleSheet, View } from 'react-native'
import { formatDate } from '../../lib/dates'
import {
  Badge,
  type ColorName,
  Icon,
  type IconName,
  MainAction,
  SecondAction,
  Sheet,
  space,
  Text,
} from '../../ui'
import { CURRENT_VERSION, getChangesSinceVersion, type Release } from './changelog'
import { useWhatsNewStore } from './useWhatsNewStore'

interface WhatsNewModalProps {
  visible: boolean
  onConfirm: () => void
  onRemindLater: () => void
}

/** The notes of the versions that the user hasn't read about yet. */
export function WhatsNewModal({ visible, onConfirm, onRemindLater }: WhatsNewModalProps) {
  const lastSeenVersion = useWhatsNewStore((state) => state.lastSeenVersion)
  return (
    <Sheet
      visible={visible}
      onClose={onRemindLater}
      icon="party-popper"
      title="¡Novedades en Quimbo!"
      subtitle={`Conoce todo lo nuevo de la versión ${CURRENT_VERSION}`}
      action={
        <View style={styles.actions}>
          <MainAction label="¡Entendido!" onPress={onConfirm} />
          <SecondAction label="Recordarme más tarde" onPress={onRemindLater} />
        </View>
      }
    >
      {getChangesSinceVersion(lastSeenVersion).map((release) => (
        <ReleaseNotes key={release.version} {...release} />
      ))}
    </Sheet>
  )
}

function ReleaseNotes({ version, date, features, fixes = [], improvements }: Release) {
  return (
    <View style={styles.release}>
      <View style={styles.line}>
        <Badge label={`Versión ${version}`} color="primary" />
        <Text variant="bodySmall" color="textSecondary">
          {formatDate(new Date(`${date}T12:00`).getTime())}
        </Text>
      </View>
      <Changes title="Nuevas Funciones" icon="star" color="success" items={features} />
      <Changes title="Correcciones" icon="bug" color="primary" items={fixes} />
      <Changes title="Mejoras de Rendimiento" icon="trending-up" color="textSecondary" items={improvements} />
    </View>
  )
}

interface ChangesProps {
  title: string
  icon: IconName
  color: ColorName
  items: string[]
}

function Changes({ title, icon, color, items }: ChangesProps) {
  if (items.length === 0) return null
  return (
    <View style={styles.changes}>
      <View style={styles.heading}>
        <Icon name={icon} size={20} color={color} />
        <Text variant="titleMedium" role="heading">
          {title}
        </Text>
      </View>
      {items.map((item) => (
        <View key={item} style={styles.item}>
          <Text variant="bodyMedium" color={color}>
            •
          </Text>
          <Text variant="bodyMedium" style={styles.words}>
            {item}
          </Text>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  actions: { gap: space.m },
  release: { gap: space.xl, paddingBottom: space.m },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  changes: { gap: space.m },
  heading: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  item: { flexDirection: 'row', gap: space.s },
  words: { flex: 1 },
})
