import { type DocumentData, onSnapshot, type Unsubscribe } from 'firebase/firestore'
import * as v from 'valibot'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { notificationsOf } from './NotificationService'
import { linkOf } from './notificationLink'
import { useNotificationsStore } from './useNotificationsStore'

const notification = v.object({
  titulo: v.pipe(v.string(), v.nonEmpty()),
  mensaje: v.fallback(v.string(), ''),
  tipo: v.fallback(v.picklist(['info', 'success', 'warning', 'error']), 'info'),
  fecha: v.fallback(v.number(), 0),
  businessId: v.fallback(v.optional(v.string()), undefined),
  data: v.fallback(v.optional(v.record(v.string(), v.unknown())), undefined),
})

/** A device that raises a notice has it in its inbox already when its own copy comes back from the cloud. */
const SAME_NOTICE = 10_000

/** Copies what arrives for a user from now on into the inbox of this device. */
export function setupNotificationsSyncListener(uid: string): Unsubscribe {
  let isCurrent = false
  return onSnapshot(
    notificationsOf(uid),
    // Tells when the server has confirmed a result, also one that did not change by it.
    { includeMetadataChanges: true },
    (snapshot) => {
      // Until then the result is that of an empty memory, and everything that follows would look new.
      if (isCurrent) {
        for (const { type, doc } of snapshot.docChanges()) if (type === 'added') addToInbox(doc.data())
      }
      isCurrent ||= !snapshot.metadata.fromCache
    },
    (error) => console.warn('[notifications] nothing more will arrive:', error),
  )
}

function addToInbox(document: DocumentData) {
  const { success, output } = v.safeParse(notification, document)
  if (!success) return
  const { fecha, ...notice } = output
  const { selectedOwnerId } = useDatabaseSelectionStore.getState()
  if (notice.businessId && selectedOwnerId && notice.businessId !== selectedOwnerId) return
  const { notifications, addNotification } = useNotificationsStore.getState()
  const isKnown = notifications.some(
    (entry) => entry.titulo === notice.titulo && Math.abs(entry.fecha - fecha) < SAME_NOTICE,
  )
  if (!isKnown) addNotification({ ...notice, ...linkOf(document) })
}
