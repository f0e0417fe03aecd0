import {
  addDoc,
  collection,
  type DocumentData,
  doc,
  type Query,
  query,
  serverTimestamp,
  setDoc,
  where,
} from 'firebase/firestore'
import { normalizeEmail } from '../business/localUser'
import { db } from '../firebase/firebase'
import { readFromServer } from '../firebase/readFromServer'
import { linkOf } from './notificationLink'
import { type NewEntry, useNotificationsStore } from './useNotificationsStore'

/** What happened, in words for the people who are told, and where it leads. */
export interface NotificationPayload
  extends Pick<NewEntry, 'titulo' | 'mensaje' | 'tipo' | 'screen' | 'corteId' | 'alertSwitch'> {
  data?: Partial<Record<'screen' | 'corteId' | 'metaId' | 'ordenId', string>>
  /** Of something that several devices may notice, each for itself: by `deriveId`. It arrives once. */
  key?: string
}

/** The cloud refuses longer texts: a stranger could fill an inbox with them. */
const LONGEST = { titulo: 200, mensaje: 2000 }

/** The cloud refuses longer lists of addresses. */
const EMAILS_PER_QUERY = 10

export const notificationsOf = (uid: string) => collection(db, 'users', uid, 'notifications')

/**
 * Tells one user. Never fails, and nobody needs to wait for it: without a connection that could take days.
 */
export async function sendRemoteNotification(uid: string, payload: NotificationPayload): Promise<void> {
  try {
    if (uid) await addDoc(notificationsOf(uid), toDocument(payload))
  } catch (error) {
    console.warn('[notifications] a notice could not be sent:', error)
  }
}

/** Tells the owner of a business and everybody he invited. Never fails, and nobody needs to wait for it. */
export async function sendBusinessNotification(ownerId: string, payload: NotificationPayload): Promise<void> {
  try {
    if (!ownerId) return
    const notice = { ...toDocument(payload), businessId: ownerId }
    const recipients = new Set([ownerId, ...(await findCollaborators(ownerId))])
    await Promise.all([...recipients].map((uid) => tell(uid, notice, payload.key)))
  } catch (error) {
    console.warn('[notifications] a notice of the business could not be sent:', error)
  }
}

async function tell(uid: string, notice: DocumentData, key?: string) {
  try {
    await (key ? setDoc(doc(notificationsOf(uid), key), notice) : addDoc(notificationsOf(uid), notice))
  } catch (error) {
    // Whom another device has told already is not told again.
    if (!key || (error as { code?: string }).code !== 'permission-denied') throw error
  }
}

/** After each sign-in: whoever did not sign in himself should hear of it. */
export function notifyNewLogin(email: string, uid?: string): void {
  const time = new Date().toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })
  const notice: NotificationPayload = {
    titulo: 'Nuevo inicio de sesión',
    // A time in Spanish may end with a full stop of its own: "09:05 a.m."
    mensaje: `Se detectó un nuevo inicio de sesión en la cuenta ${email} a las ${time.replace(/\.$/, '')}.`,
    tipo: 'info',
    alertSwitch: 'loginAlertEnabled',
  }
  useNotificationsStore.getState().addNotification(notice)
  if (uid) void sendRemoteNotification(uid, notice)
}

function toDocument(payload: NotificationPayload): DocumentData {
  const { titulo, mensaje, tipo, data, alertSwitch } = payload
  const { screen = null, corteId = null } = linkOf(payload)
  return {
    titulo: titulo.slice(0, LONGEST.titulo),
    mensaje: mensaje.slice(0, LONGEST.mensaje),
    tipo,
    ...(data && { data }),
    ...(alertSwitch && { alertSwitch }),
    screen,
    corteId,
    createdAt: serverTimestamp(),
    fecha: Date.now(),
    leida: false,
  }
}

/** Those who have signed in at least once and confirmed their address. */
async function findCollaborators(ownerId: string): Promise<string[]> {
  const invitations = await read(query(collection(db, 'invitations'), where('owner_id', '==', ownerId)))
  const emails = invitations.map((invitation) => normalizeEmail(invitation.get('guest_email') ?? ''))
  const found: string[] = []
  for (let start = 0; start < emails.length; start += EMAILS_PER_QUERY) {
    const some = emails.slice(start, start + EMAILS_PER_QUERY)
    const users = await read(query(collection(db, 'users'), where('email', 'in', some)))
    found.push(...users.filter((user) => user.get('confirmedEmail')).map(({ id }) => id))
  }
  return found
}

/** Without a connection it waits for one: the answer of the SDK's memory would be that there is nobody. */
async function read(records: Query) {
  const { snapshot, stop } = readFromServer(records)
  try {
    return (await snapshot).docs
  } finally {
    stop()
  }
}
