import { reload } from 'firebase/auth'
import { deleteDoc, deleteField, doc, serverTimestamp, setDoc } from 'firebase/firestore'
import { discardPushToken, getPushToken, osVersion } from '../../device/notifications'
import { pause } from '../../lib/slices'
import { normalizeEmail } from '../business/localUser'
import { deviceStorage } from '../business/persisted'
import type { Account } from '../business/useAuthStore'
import { auth, db, renewToken } from '../firebase/firebase'

/** What notices need to know of a user. */
export type Recipient = Pick<Account, 'uid' | 'email' | 'emailVerified'>

/** How long a sign-out waits for the cloud, in ms. */
const PATIENCE = 3000

const LEFT_OVER = 'push-token-left-over'
const memory = deviceStorage<boolean>()

const tokenOf = (uid: string, token: string) => doc(db, 'users', uid, 'tokens', token)

/** What may be logged of an error: its text can quote the name of the document, and here that is the secret token. */
const codeOf = (error: unknown) => (error as { code?: string } | null)?.code ?? 'unknown'

/**
 * Lets the members of a business find a user by his address. Their notices reach him only once it is confirmed, or
 * anyone could sign up with an invited one and read them.
 */
export async function registerUser({ uid, email }: Recipient): Promise<void> {
  try {
    if (!email) return
    const isConfirmed = await askWhetherConfirmed()
    if (isConfirmed) await renewToken()
    const address = normalizeEmail(email)
    const user = {
      email: address,
      ...(isConfirmed !== undefined && { confirmedEmail: isConfirmed ? address : deleteField() }),
      updatedAt: serverTimestamp(),
    }
    await setDoc(doc(db, 'users', uid), user, { merge: true })
  } catch (error) {
    console.warn('[notifications] the user could not be registered:', error)
  }
}

/**
 * Whether the user's address is confirmed, if the cloud answers. What this device remembers may be old: he may have opened the
 * link on another one since.
 */
async function askWhetherConfirmed(): Promise<boolean | undefined> {
  try {
    await auth.authStateReady()
    await reload(auth.currentUser!)
    return auth.currentUser?.emailVerified
  } catch {
    return undefined
  }
}

/** Allows the members of a business to write to the user. His invitation isn't enough for that: anybody can invite. */
export async function registerBusiness(uid: string, ownerId: string): Promise<void> {
  try {
    if (uid !== ownerId)
      await setDoc(doc(db, 'users', uid, 'businesses', ownerId), { openedAt: serverTimestamp() })
  } catch (error) {
    console.warn('[notifications] the business could not be registered:', error)
  }
}

/** Sends the pushes of a user to this device too. The cloud takes it only from somebody with a confirmed address. */
export async function registerFcmToken(uid: string): Promise<void> {
  await endLeftOverPushes()
  try {
    const token = await getPushToken()
    if (!token) return
    await renewToken()
    const registration = { token, platform: 'android', osVersion, updatedAt: serverTimestamp() }
    await setDoc(tokenOf(uid, token), registration, { merge: true })
  } catch (error) {
    console.warn('[notifications] pushes could not be registered:', codeOf(error))
  }
}

/** Before a sign-out: whoever uses the device next must not read the pushes of this user. Works offline too. */
export async function unregisterFcmToken(uid: string): Promise<void> {
  const isEnded = await Promise.race([removeToken(uid), pause(PATIENCE)])
  if (!isEnded) await memory.setItem(LEFT_OVER, { state: true })
}

async function removeToken(uid: string): Promise<boolean> {
  try {
    const token = await getPushToken()
    if (token) await deleteDoc(tokenOf(uid, token))
    return true
  } catch (error) {
    console.warn('[notifications] pushes could not be ended:', codeOf(error))
    return false
  }
}

let ending: Promise<void> | undefined

/**
 * After a sign-out without a connection the cloud still sends the pushes of that user here, and nobody else may remove
 * his registration. So the device gives up the address that they are sent to.
 */
export function endLeftOverPushes(): Promise<void> {
  ending ??= discardLeftOver().finally(() => {
    ending = undefined
  })
  return ending
}

async function discardLeftOver() {
  try {
    if (!(await memory.getItem(LEFT_OVER))?.state) return
    await discardPushToken()
    await memory.setItem(LEFT_OVER, { state: false })
  } catch (error) {
    console.warn('[notifications] the pushes of another user may still come:', codeOf(error))
  }
}
