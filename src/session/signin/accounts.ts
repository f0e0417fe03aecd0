import {
  createUserWithEmailAndPassword,
  sendPasswordResetEmail,
  signInWithEmailAndPassword,
  updateProfile,
} from 'firebase/auth'
import { useAuthStore } from '../business/useAuthStore'
import { auth } from '../firebase/firebase'
import { notifyNewLogin } from '../notifications/NotificationService'
import { sendConfirmationMail } from './emailConfirmation'

// Addresses are trimmed: phone keyboards add a space to those that they complete.

export async function signInWithEmail(email: string, password: string): Promise<void> {
  const { user } = await signInWithEmailAndPassword(auth, email.trim(), password)
  notifyNewLogin(email.trim(), user.uid)
}

interface Registration {
  displayName: string
  email: string
  password: string
}

/** Creates an account, which also signs its user in. */
export async function register({ displayName, email, password }: Registration): Promise<void> {
  const { user } = await createUserWithEmailAndPassword(auth, email.trim(), password)
  await Promise.all([
    updateProfile(user, { displayName }),
    // The account works without it, and the user can ask for another mail.
    sendConfirmationMail().catch((error) => console.warn('[accounts] no confirmation mail', String(error))),
  ])
  // The store copied the account before it had its name.
  useAuthStore.getState().setUser(auth.currentUser)
}

export const sendPasswordReset = (email: string) => sendPasswordResetEmail(auth, email.trim())
