import { doc, onSnapshot, type Unsubscribe } from 'firebase/firestore'
import { keepCloudTime } from './cloudTime'
import { readDataSet } from './dataSetRow'
import { type Device, thisDevice } from './device'
import type { Pass } from './pass'
import { pull } from './pull'
import { push, settleLastBatch } from './push'
import { describeProblem, refusedText } from './syncProblems'
import { isReset, resetError } from './turns'
import { useSyncStore } from './useSyncStore'

/** The SDK ends a listener for good when the cloud refuses it, even by mistake. */
const LISTEN_AGAIN_AFTER = 60_000

/**
 * Exchanges what changed with the cloud, both ways. Ends at once when the device holds another owner's records. A pass
 * under way may have missed the latest change, so whoever asks meanwhile waits for the next one.
 */
export function sync(ownerId: string, device: Device = thisDevice): Promise<void> {
  if (device.waiting?.ownerId === ownerId) return device.waiting.pass
  const waitsNoMore = () => {
    if (device.waiting?.pass === pass) device.waiting = undefined
  }
  const pass = exchange(device, ownerId, waitsNoMore)
  device.waiting = { ownerId, pass }
  // It may end before it begins, when the records leave.
  pass.catch(waitsNoMore)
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
  let stop: Unsubscribe
  let again: ReturnType<typeof setTimeout> | undefined
  const listen = () => {
    stop = onSnapshot(
      doc(firestore, 'sync_metadata', ownerId),
      { includeMetadataChanges: true },
      (snapshot) => {
        const { fromCache, hasPendingWrites } = snapshot.metadata
        if (fromCache) reachability.suspect()
        else if (snapshot.exists() && !hasPendingWrites) onSignal()
      },
      (error) => {
        console.warn('[sync] no signals for a while:', error)
        again = setTimeout(listen, LISTEN_AGAIN_AFTER)
        // The next pass finds out why.
        onSignal()
      },
    )
  }
  listen()
  return () => {
    clearTimeout(again)
    stop()
  }
}

function exchange(device: Device, ownerId: string, onStart: () => void, isForced = false): Promise<void> {
  const { reachability, turns } = device
  return turns.take(async (interrupted) => {
    onStart()
    const { setError } = useSyncStore.getState()
    try {
      const held = await readDataSet(device)
      if (held?.ownerId !== ownerId) throw resetError()
      const startedAt = await Promise.race([interrupted, reachability.cloudTime()])
      await keepCloudTime(Date.now() + reachability.clockDifference, device.database)
      const pass: Pass = {
        device,
        ownerId,
        deviceId: held.deviceId,
        startedAt,
        wait: (work) => Promise.race([interrupted, work]),
      }
      await settleLastBatch(pass)
      await pull(pass, isForced)
      await push(pass)
      const refused = await device.database.refusedCount()
      setError(refused ? refusedText(refused) : '')
    } catch (error) {
      if (!isReset(error)) setError(describeProblem(error))
      throw error
    }
  })
}
