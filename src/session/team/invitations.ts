import {
  collection,
  doc,
  onSnapshot,
  query,
  runTransaction,
  serverTimestamp,
  type Transaction,
  type Unsubscribe,
  where,
} from 'firebase/firestore'
import { normalizeEmail } from '../business/localUser'
import { useAuthStore } from '../business/useAuthStore'
import { db, renewToken } from '../firebase/firebase'
import { thisDevice } from '../sync/device'

/** The invitation of an address. By it a collaborator finds the business, and the access rules let him in. */
const invitation = (ownerId: string, email: string) => doc(db, 'invitations', `${ownerId}_${email}`)

/** Whether an address can be part of a document's name: a "/" in it would lead to another document. */
const canBeNamed = (email: string) => /^[^\s@/\p{Cc}]+@[^\s@/\p{Cc}]+$/u.test(email)

/** Older versions invited addresses like "beto@correo" too: nobody can sign in with one. */
export const isInvitable = (email: string) => canBeNamed(email) && /@[^.]+(\.[^.]+)+$/.test(email)

/**
 * Changes invitations in a transaction: it fails without a connection, where a plain write would still happen days later.
 * The cause of the error tells whether the cloud was out of reach (`isOffline`).
 */
async function change(problem: string, changes: (transaction: Transaction) => void) {
  const changed = renewIfConfirmed().then(() =>
    runTransaction(db, async (transaction) => changes(transaction), { maxAttempts: 1 }),
  )
  try {
    await thisDevice.reachability.write(changed)
  } catch (cause) {
    console.error(problem, cause)
    throw new Error(problem, { cause })
  }
}

/** Invitations are taken only from confirmed addresses: who signed up with somebody else's could invite himself there. */
const renewIfConfirmed = async () => {
  if (useAuthStore.getState().user?.emailVerified) await renewToken()
}

/** Calls back with the invited addresses of a business, now and at each change, while the cloud can be reached. */
export const watchInvitations = (ownerId: string, tell: (emails: string[]) => void): Unsubscribe =>
  onSnapshot(
    query(collection(db, 'invitations'), where('owner_id', '==', ownerId)),
    ({ docs }) => tell(docs.map((invitation) => invitation.get('guest_email'))),
    (error) => console.warn('[invitations] they could not be read:', error),
  )

export const addUserInvitation = (ownerId: string, email: string) =>
  updateUserInvitation(ownerId, email, email)

export function deleteUserInvitation(ownerId: string, email: string): Promise<void> {
  const guest = normalizeEmail(email)
  return change('No se pudo eliminar la invitación del servidor.', (transaction) => {
    if (canBeNamed(guest)) transaction.delete(invitation(ownerId, guest))
  })
}

/** Moves an invitation to another address. With the same one it is written again, in case it was lost. */
export function updateUserInvitation(ownerId: string, oldEmail: string, newEmail: string): Promise<void> {
  const [before, now] = [normalizeEmail(oldEmail), normalizeEmail(newEmail)]
  return change('No se pudo crear la invitación en el servidor.', (transaction) => {
    if (before !== now && canBeNamed(before)) transaction.delete(invitation(ownerId, before))
    transaction.set(invitation(ownerId, now), {
      owner_id: ownerId,
      guest_email: now,
      created_at: serverTimestamp(),
    })
  })
}
