import type { UserCredential } from 'firebase/auth'
import { googleSignIn } from '../../device/googleSignIn'
import { auth } from '../firebase/firebase'
import { notifyNewLogin } from '../notifications/NotificationService'

/** Null when the user gave up. */
export async function signInWithGoogle(): Promise<UserCredential | null> {
  const result = await googleSignIn(auth)
  if (result?.user.email) notifyNewLogin(result.user.email, result.user.uid)
  return result
}
