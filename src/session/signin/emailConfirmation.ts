import { reload, sendEmailVerification } from 'firebase/auth'
import { checkInvitations } from '../business/checkInvitations'
import { useAuthStore } from '../business/useAuthStore'
import { auth } from '../firebase/firebase'

/** Sends the confirmation mail again. */
export async function sendConfirmationMail(): Promise<void> {
  if (auth.currentUser) await sendEmailVerification(auth.currentUser)
}

/** After the user has opened the mail: true if his address is confirmed, and then offers the businesses anew. */
export async function checkConfirmation(): Promise<boolean> {
  if (!auth.currentUser) return false
  await reload(auth.currentUser)
  // He may have signed out meanwhile.
  const user = auth.currentUser
  if (!user) return false
  useAuthStore.getState().setUser(user)
  if (user.emailVerified) await checkInvitations(user)
  return user.emailVerified
}
