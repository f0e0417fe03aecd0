import {
  collection,
  type DocumentData,
  doc,
  type Query,
  query,
  serverTimestamp,
  setDoc,
  where,
} from 'firebase/firestore'
import { cloudNow } from '../../database/cloud/cloudTime'
import { newId } from '../../lib/ids'
import { normalizeEmail } from '../business/localUser'
import { useAuthStore } from '../business/useAuthStore'
import { db } from '../firebase/firebase'
import { readFromServer } from '../firebase/readFromServer'
import { isRefusal } from '../sync/syncProblems'
import { linkOf } from './notificationLink'
import { type NewEntry, useNotificationsStore } from './useNotificationsStore'
import { endWaiting, keepWaiting, readWaiting, type WaitingNotice } from './waitingNotices'

/** A notice: its texts, and the page that it opens. */
export interface NotificationPayload
  extends Pick<NewEntry, 'titulo' | 'mensaje' | 'tipo' | 'screen' | 'corteId' | 'alertSwitch'> {
  data?: Partial<Record<'screen' | 'corteId' | 'metaId' | 'ordenId', string>>
  /** The notice's id, from `deriveId`, where several devices may send the same one: it arrives once. */
  key?: string
}

/** The cloud refuses longer texts: a stranger could fill an inbox with them. */
const LONGEST = { titulo: 200, mensaje: 2000 }

/** The cloud refuses longer lists of addresses. */
const EMAILS_PER_QUERY = 10

export const notificationsOf = (uid: string) => collection(db, 'users', uid, 'notifications')

/**
 * Sends a notice to one user. Never fails. Don't wait for it: without a connection it takes until there is one, and after
 * a restart `sendWaiting` sends it.
 */
export const sendRemoteNotification = (uid: string, payload: NotificationPayload): Promise<void> =>
  begin(uid, payload, false)

/** Sends a notice to the owner of a business and everybody he invited. Never fails either. */
export const sendBusinessNotification = (ownerId: string, payload: NotificationPayload): Promise<void> =>
  begin(ownerId, payload, true)

async function begin(to: string, payload: NotificationPayload, isOfBusiness: boolean) {
  if (!to) return
  const from = useAuthStore.getState().user?.uid ?? ''
  const document = { ...toDocument(payload), ...(isOfBusiness && { businessId: to }) }
  const notice = { id: payload.key ?? newId(), from, to, isOfBusiness, document }
  await keepWaiting(notice)
  await send(notice)
}

/** Sends a user's notices that couldn't leave before the app was closed. */
export async function sendWaiting(uid: string): Promise<void> {
  const waiting = (await readWaiting()).filter(({ id, from }) => from === uid && !underWay.has(id))
  await Promise.all(waiting.map(send))
}

const underWay = new Set<string>()

async function send(notice: WaitingNotice) {
  const { id, to, isOfBusiness } = notice
  underWay.add(id)
  try {
    const recipients = new Set([to, ...(isOfBusiness ? await findCollaborators(to) : [])])
    await Promise.all([...recipients].map((uid) => tell(uid, notice)))
    await endWaiting(notice)
  } catch (error) {
    console.warn('[notifications] a notice could not be sent:', error)
    // The cloud would refuse it the next time, too.
    if (isRefusal(error)) await endWaiting(notice)
  } finally {
    underWay.delete(id)
  }
}

async function tell(uid: string, { id, to, document }: WaitingNotice) {
  try {
    await setDoc(doc(notificationsOf(uid), id), { ...document, createdAt: serverTimestamp() })
  } catch (error) {
    // A refusal means that another device has sent it to this user already.
    if (uid === to || !isRefusal(error)) throw error
  }
}

/** Tells a user of a new sign-in, in case it wasn't he who signed in. */
export function notifyNewLogin(email: string, uid?: string): void {
  const time = new Date().toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })
  const notice: NotificationPayload = {
    titulo: 'Nuevo inicio de sesión',
    // "09:05 a.m." already ends with a full stop.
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
    fecha: cloudNow(),
    leida: false,
  }
}

/** The uids of invited users who have signed in at least once and confirmed their address. */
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

/** Reads from the cloud, and waits for a connection: without one the SDK's memory would answer that there is nothing. */
async function read(records: Query) {
  const { snapshot, stop } = readFromServer(records)
  try {
    return (await snapshot).docs
  } finally {
    stop()
  }
}
