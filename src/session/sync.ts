import { doc, onSnapshot, type Unsubscribe } from 'firebase/firestore'
import { readDataSet } from './dataSetRow'
import { type Device, thisDevice } from './device'
import type { Pass } from './pass'
import { pull } from './pull'
import { push } from './push'
import { describeProblem, refusedText } from './syncProblems'
import { isReset, resetError } from './turns'
import { useSyncStore } from './useSyncStore'

/**
 * Exchanges what changed with the cloud, both ways. Ends at once when the device holds another owner's records. A pass
 * under way may have missed the latest change, so whoever asks meanwhile waits for the next one.
 */
export function sync(ownerId: string, device: Device = thisDevice): Promise<void> {
  if (device.waiting?.ownerId === ownerId) return device.waiting.pass
  const pass = exchange(device, ownerId, () => {
    if (device.waiting?.pass === pass) device.waiting = undefined
  })
  device.waiting = { ownerId, pass }
  return pass
}

/** Reads everything again, for when something seems to be missing. */
export async function forceFullSync(ownerId: string, device: Device = thisDevice): Promise<void> {
  const { setIsSyncing, setSyncProgress, setSyncStatusMessage } = useSyncStore.getState()
  const show = (isSyncing: boolean, progress: number, message: string) => {
    setIsSyncing(isSyncing)
    setSyncProgress(progress)
    setSyncStatusMessage(message)
  }
  try {
    await exchange(
      device,
      ownerId,
      () => show(true, 0, 'Iniciando recarga completa de la base de datos...'),
      true,
    )
    show(true, 1, 'Base de datos sincronizada con éxito')
  } finally {
    setTimeout(show, 1000, false, 0, '')
  }
}

/** Calls back when any device has sent something, this one included, and once at the beginning. */
export function observeSyncChanges(
  ownerId: string,
  onSignal: () => void,
  { firestore, reachability }: Device = thisDevice,
): Unsubscribe {
  return onSnapshot(
    doc(firestore, 'sync_metadata', ownerId),
    { includeMetadataChanges: true },
    (snapshot) => {
      const { fromCache, hasPendingWrites } = snapshot.metadata
      // The SDK has lost the cloud: from now on we ask for it, and are back sooner than the SDK.
      if (fromCache) reachability.cloudTime().catch(() => {})
      else if (snapshot.exists() && !hasPendingWrites) onSignal()
    },
    (error) => {
      console.error('[sync] no more signals:', error)
      // The next pass finds out why.
      onSignal()
    },
  )
}

function exchange(device: Device, ownerId: string, onStart: () => void, isForced = false): Promise<void> {
  const { reachability, turns } = device
  return turns.take(async (interrupted) => {
    onStart()
    const { setError } = useSyncStore.getState()
    try {
      if ((await readDataSet(device))?.ownerId !== ownerId) throw resetError()
      const startedAt = await Promise.race([interrupted, reachability.cloudTime()])
      const pass: Pass = {
        device,
        ownerId,
        startedAt,
        ask: (work) => Promise.race([interrupted, reachability.whileReachable(work)]),
      }
      await pull(pass, isForced)
      const refused = await push(pass)
      setError(refused ? refusedText(refused) : '')
    } catch (error) {
      if (!isReset(error)) setError(describeProblem(error))
      throw error
    }
  })
}
