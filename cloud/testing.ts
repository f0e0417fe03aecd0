import { deleteApp, initializeApp } from 'firebase/app'
import {
  connectAuthEmulator,
  createUserWithEmailAndPassword,
  getAuth,
  sendEmailVerification,
  signOut,
  type User,
} from 'firebase/auth'
import {
  connectFirestoreEmulator,
  type Firestore,
  initializeFirestore,
  memoryEagerGarbageCollector,
  memoryLocalCache,
  setLogLevel,
} from 'firebase/firestore'
import { connectStorageEmulator, getStorage } from 'firebase/storage'
import type { Cloud } from './server'

let devices = 0
// Tests cut connections on purpose.
setLogLevel('error')

/** A device of its own with the real Firebase SDK, for tests. */
export function connectDevice({ port, url }: Pick<Cloud, 'port' | 'url'>) {
  const settings = { apiKey: 'local', projectId: 'demo-quimbo', storageBucket: 'demo-quimbo.appspot.com' }
  const app = initializeApp(settings, `device ${++devices}`)
  const auth = getAuth(app)
  // As in the app.
  const db = initializeFirestore(app, {
    localCache: memoryLocalCache({ garbageCollector: memoryEagerGarbageCollector() }),
  })
  const storage = getStorage(app)
  connectAuthEmulator(auth, url, { disableWarnings: true })
  connectFirestoreEmulator(db, '127.0.0.1', port)
  connectStorageEmulator(storage, '127.0.0.1', port)
  const close = async () => {
    // Ends the timer that renews the token, which would keep the test run open for an hour.
    await signOut(auth)
    await deleteApp(app)
  }
  return { auth, db, storage, close }
}

export type Device = ReturnType<typeof connectDevice>

/** The documents as an administrator reads and writes them, past the access rules. */
export function connectAdmin({ port }: Pick<Cloud, 'port'>): Firestore {
  const db = initializeFirestore(initializeApp({ projectId: 'demo-quimbo' }, `admin ${++devices}`), {})
  connectFirestoreEmulator(db, '127.0.0.1', port, { mockUserToken: 'owner' })
  return db
}

export async function signUp({ auth }: Device, email: string): Promise<User> {
  return (await createUserWithEmailAndPassword(auth, email, 'secreto')).user
}

/** Opens the link of his mail. */
export async function confirmEmail(user: User, { url, mails }: Pick<Cloud, 'url' | 'mails'>): Promise<User> {
  await sendEmailVerification(user)
  await fetch(`${url}${mails.all[0]!.link}`)
  await user.getIdToken(true)
  return user
}
