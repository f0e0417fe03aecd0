import { type FirebaseOptions, getApps, initializeApp } from 'firebase/app'
import { connectAuthEmulator, getAuth, getIdToken, getIdTokenResult, initializeAuth } from 'firebase/auth'
import {
  connectFirestoreEmulator,
  disableNetwork,
  enableNetwork,
  getFirestore,
  initializeFirestore,
  memoryEagerGarbageCollector,
  memoryLocalCache,
  setLogLevel,
} from 'firebase/firestore'
import { connectStorageEmulator, getStorage } from 'firebase/storage'
import { newId } from '../../lib/ids'
import { persistence } from './persistence'
import { bridgeSignInTrouble } from './signInTrouble'

// Expo puts the values in place of these expressions, so each has to be written out.
const project: FirebaseOptions = {
  apiKey: process.env.EXPO_PUBLIC_FIREBASE_API_KEY,
  authDomain: process.env.EXPO_PUBLIC_FIREBASE_AUTH_DOMAIN,
  projectId: process.env.EXPO_PUBLIC_FIREBASE_PROJECT_ID,
  storageBucket: process.env.EXPO_PUBLIC_FIREBASE_STORAGE_BUCKET,
  messagingSenderId: process.env.EXPO_PUBLIC_FIREBASE_MESSAGING_SENDER_ID,
  appId: process.env.EXPO_PUBLIC_FIREBASE_APP_ID,
}

const localProject: FirebaseOptions = {
  apiKey: 'local',
  projectId: 'demo-quimbo',
  storageBucket: 'demo-quimbo.appspot.com',
}

// Its warnings quote whole documents, and customers' data has no place in logs.
setLogLevel('error')

// While developing, this module may be loaded anew: the app from before is still running.
const runningApp = getApps().find(({ name }) => name === '[DEFAULT]')
if (!runningApp) bridgeSignInTrouble(() => auth)
const app = runningApp ?? initializeApp(project.projectId ? project : localProject)

export const auth = runningApp ? getAuth(app) : initializeAuth(app, { persistence })
// For the mails to its users.
auth.languageCode = 'es'

/**
 * Keeps documents in memory, and only those that somebody watches: the app has its own database. Otherwise each page of
 * a download would be compared with all pages before it.
 */
export const db = runningApp
  ? getFirestore(app)
  : initializeFirestore(app, {
      localCache: memoryLocalCache({ garbageCollector: memoryEagerGarbageCollector() }),
    })

export const storage = getStorage(app)
// The default of ten minutes would hold up a form that saves a picture without a connection.
storage.maxUploadRetryTime = 30_000

if (!runningApp && !project.projectId) connectToLocalCloud()

function connectToLocalCloud() {
  // In development Expo gives phones a location too: that of the computer's bundler.
  const page = typeof document === 'undefined' ? undefined : location
  // The built page is served by the local cloud itself.
  const port = Number(process.env.EXPO_PUBLIC_LOCAL_CLOUD_PORT || page?.port || 9199)
  const host = process.env.EXPO_PUBLIC_LOCAL_CLOUD_HOST || '127.0.0.1'
  // Browsers open six connections to one host, and each tab keeps two: with a name of its own no tab waits.
  const ownHost =
    page && !process.env.EXPO_PUBLIC_LOCAL_CLOUD_HOST ? `${newId().toLowerCase()}.localhost` : host
  connectAuthEmulator(auth, `http://${host}:${port}`, { disableWarnings: true })
  connectFirestoreEmulator(db, ownHost, port)
  connectStorageEmulator(storage, host, port)
}

/** Makes Firestore connect anew at once, with the current sign-in token. By itself it waits for longer and longer. */
export async function reconnect(firestore = db): Promise<void> {
  await disableNetwork(firestore)
  await enableNetwork(firestore)
}

let renewal: Promise<void> | undefined

/**
 * Renews the sign-in token if it doesn't say yet that the address is confirmed: the cloud learns it from there, and a token
 * may be an hour old. Callers at the same time share one renewal: a second one would cut off what the first reads by then.
 */
export function renewToken(): Promise<void> {
  renewal ??= renewOnce().finally(() => {
    renewal = undefined
  })
  return renewal
}

async function renewOnce() {
  const user = auth.currentUser
  if (!user || (await getIdTokenResult(user)).claims.email_verified) return
  await getIdToken(user, true)
  await reconnect()
}
