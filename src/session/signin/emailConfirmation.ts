import { reload, sendEmailVerification } from 'firebase/auth'
import { cloudNow } from '../../database/cloud/cloudTime'
import { DAY } from '../../lib/dates'
import { checkInvitations, findInvitations } from '../business/checkInvitations'
import { useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { auth } from '../firebase/firebase'

/** To whom this device has sent the last confirmation mail since its start, and when. */
let lastMail = { uid: '', sentAt: 0 }

/** Sends the confirmation mail again. */
export async function sendConfirmationMail(): Promise<void> {
  const user = auth.currentUser
  if (!user) return
  await sendEmailVerification(user)
  lastMail = { uid: user.uid, sentAt: cloudNow() }
}

let replacing: Promise<void> | undefined

/**
 * Sends a new confirmation mail if the last one is older than a day: its link works for three days. Calls at the same time share
 * one mail. Never rejects.
 */
export function replaceOldMail(): Promise<void> {
  replacing ??= sendIfOld().finally(() => {
    replacing = undefined
  })
  return replacing
}

async function sendIfOld() {
  const user = auth.currentUser
  if (!user) return
  // The first one went out when he registered.
  const registeredAt = Date.parse(user.metadata.creationTime!)
  const sentAt = lastMail.uid === user.uid ? lastMail.sentAt : registeredAt
  if (cloudNow() - sentAt < DAY) return
  try {
    await reload(user)
    // He may have opened the link on another device.
    if (!user.emailVerified) await sendConfirmationMail()
  } catch (error) {
    console.warn('[emailConfirmation] no new mail:', String(error))
  }
}

/** Whether the user has confirmed his address by now. If so, businesses shared with it are open to him. */
export async function checkConfirmation(): Promise<boolean> {
  if (!auth.currentUser) return false
  await reload(auth.currentUser)
  // He may have signed out meanwhile.
  const user = auth.currentUser
  if (!user) return false
  useAuthStore.getState().setUser(user)
  if (!user.emailVerified) return false
  // What is listed by now was read before that.
  if (useDatabaseSelectionStore.getState().isSelectionFinalized) await findInvitations()
  else await checkInvitations(user)
  return true
}
