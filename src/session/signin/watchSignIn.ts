import { onAuthStateChanged, type Unsubscribe } from 'firebase/auth'
import { checkInvitations, findInvitations } from '../business/checkInvitations'
import { deviceStorage, isLoaded } from '../business/persisted'
import { useActiveStore } from '../business/useActiveStore'
import { type Account, useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { auth } from '../firebase/firebase'
import { useNotificationsStore } from '../notifications/useNotificationsStore'
import { readDataSet } from '../sync/dataSet/dataSetRow'
import { thisDevice } from '../sync/device'
import { useSyncStore } from '../sync/useSyncStore'

const LAST_ACCOUNT = 'last-account'
const PATIENCE = 500
const memory = deviceStorage<Account | null>()

/**
 * Follows who is signed in, from the start of the app to its end. What the device remembers is loaded first: without
 * it the user would be asked for his business at each start.
 */
export async function watchSignIn(): Promise<Unsubscribe> {
  await Promise.all([useDatabaseSelectionStore, useActiveStore, useNotificationsStore].map(isLoaded))
  // A mark beside the database could be lost without it, or outlive it.
  useSyncStore.getState().setInitialSyncCompleted(!!(await readDataSet(thisDevice))?.pulledAt)
  // At each start the SDK asks the cloud about the account. With a weak signal that takes a minute, and the shop can't
  // wait for it.
  const last = (await memory.getItem(LAST_ACCOUNT))?.state
  const impatience = setTimeout(() => last && follow(last), PATIENCE)
  return onAuthStateChanged(auth, async (user) => {
    clearTimeout(impatience)
    const { selectedOwnerId } = useDatabaseSelectionStore.getState()
    await follow(user)
    // Who works for himself would never hear that somebody has invited him since.
    if (user && user.uid === selectedOwnerId) void findInvitations({ onlyOwners: true })
    await memory.setItem(LAST_ACCOUNT, { state: useAuthStore.getState().user })
  })
}

async function follow(user: Account | null) {
  const { setUser, setAuthChecking } = useAuthStore.getState()
  const { isSelectionFinalized, reset } = useDatabaseSelectionStore.getState()
  setUser(user)
  if (!user) reset()
  else if (!isSelectionFinalized) await checkInvitations(user)
  setAuthChecking(false)
}
