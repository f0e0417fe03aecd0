import { reload, sendEmailVerification } from 'firebase/auth'
import { checkInvitations, findInvitations } from '../business/checkInvitations'
import { useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { auth } from '../firebase/firebase'

/** Sends the confirmation mail again. */
export async function sendConfirmationMail(): Promise<void> {
  if (auth.currentUser) await sendEmailVerification(auth.currentUser)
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
