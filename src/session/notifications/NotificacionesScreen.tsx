import { IconButton, ListScreen } from '../../ui'
import { goBack, navigate } from '../../ui/navigation'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { NotificationRow } from './NotificationRow'
import { linkOf } from './notificationLink'
import { type InboxEntry, useNotificationsStore } from './useNotificationsStore'

export function NotificacionesScreen() {
  const { notifications, markAsRead, markAllAsRead, clearAll } = useNotificationsStore()
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  // Notices without a business are about this device or account.
  const shown = notifications.filter(({ businessId }) => !businessId || !ownerId || businessId === ownerId)
  const corteOf = (entry: InboxEntry) => {
    const { screen, corteId } = linkOf(entry)
    return screen === 'DetalleCorte' ? corteId : undefined
  }
  const open = (entry: InboxEntry) => {
    if (!entry.leida) markAsRead(entry.id)
    const corteId = corteOf(entry)
    if (corteId) navigate('DetalleCorte', { corteId })
  }
  return (
    <ListScreen
      title="Notificaciones"
      onBack={goBack}
      items={shown}
      empty={{ icon: 'bell-off-outline', title: 'No tienes notificaciones' }}
      right={
        notifications.length > 0 && (
          <>
            <IconButton
              icon="check-all"
              color="primary"
              label="Marcar todas como leídas"
              onPress={markAllAsRead}
            />
            <IconButton icon="delete-sweep-outline" color="danger" label="Borrar todas" onPress={clearAll} />
          </>
        )
      }
      renderItem={(entry) => (
        <NotificationRow entry={entry} isLink={corteOf(entry) !== undefined} onPress={() => open(entry)} />
      )}
    />
  )
}
