import { doc, onSnapshot, type Unsubscribe } from 'firebase/firestore'
import { DAY } from '../../../lib/dates'
import { isOffline, SilentCloud } from '../../firebase/reachability'
import { readDataSet, updateDataSet } from '../dataSet/dataSetRow'
import { type Device, thisDevice } from '../device'
import { beginPass, type Pass } from '../pass'
import { pull } from '../pull/pull'
import { readAgain } from '../pull/readAgain'
import { push, settleLastBatch } from '../push/push'
import { restoreNeededRecords } from '../push/restoreNeeded'
import { sendMeanwhile } from '../push/sendMeanwhile'
import { readLastShared } from '../push/sharedRecords'
import { isUncounted, readAllTables, readLastHourOfAllTables } from '../push/tableCounts'
import { describeProblem } from '../syncProblems'
import { useSyncStore } from '../useSyncStore'
import { isReset, type Wait } from './turns'

/** How long to wait, in ms, before listening again: when the cloud refuses a listener, the SDK ends it for good. */
const LISTEN_AGAIN_AFTER = 60_000
/** How often a pass is repeated because of others' changes. A document dated in the future looks changed for ever. */
const TRIES = 4
/** How long changes of this device wait, in ms, while those of others are read. */
const SEND_AFTER = 10_000

/**
 * Exchanges changes with the cloud, both ways. Fails when the device holds the records of another business. A pass that is
 * under way may have missed the latest change, so a call meanwhile begins another one after it.
 */
export function sync(ownerId: string, device: Device = thisDevice): Promise<void> {
  if (device.waiting?.ownerId === ownerId) return device.waiting.pass
  const waitsNoMore = () => {
    if (device.waiting?.pass === pass) device.waiting = undefined
  }
  const pass = exchange(device, ownerId, waitsNoMore)
  device.waiting = { ownerId, pass }
  // It may fail before it begins, when the records are removed.
  pass.catch(waitsNoMore)
  return pass
}

/** Downloads everything again, for when something seems to be missing. */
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
    if (!(await device.database.refusedCount())) show(true, 1, 'Base de datos sincronizada con éxito')
  } finally {
    setTimeout(show, 1000, false, 0, '')
  }
}

/** Calls back when any device has sent something, this one included, and once at the beginning. */
export function observeSyncChanges(
  ownerId: string,
  onSignal: () => void,
  device: Device = thisDevice,
): Unsubscribe {
  const { firestore, reachability } = device
  let stop: Unsubscribe
  let again: ReturnType<typeof setTimeout> | undefined
  const listen = () => {
    stop = onSnapshot(
      doc(firestore, 'sync_metadata', ownerId),
      { includeMetadataChanges: true },
      (snapshot) => {
        const { fromCache, hasPendingWrites } = snapshot.metadata
        // Without a connection, signals of older versions may have come and been replaced.
        if (isUncounted(snapshot)) readLastHourOfAllTables(device)
        else if (fromCache) readAllTables(device)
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
  return device.turns.take(async (wait) => {
    onStart()
    const { setError } = useSyncStore.getState()
    try {
      await readAndSend(device, ownerId, wait, isForced)
      if ((await readDataSet(device))?.failingSince)
        await updateDataSet(device, ownerId, { failingSince: null })
      readAgain(device, ownerId)
      setError('')
    } catch (error) {
      if (!isReset(error)) setError(describeProblem(error), await isStuck(device, error).catch(() => false))
      throw error
    }
  })
}

/** Reads the cloud and sends, and again as long as others change the same documents meanwhile. */
async function readAndSend(device: Device, ownerId: string, wait: Wait, isForced: boolean) {
  for (let tries = TRIES; tries; tries--) {
    const begun = await beginPass(device, ownerId, wait)
    const pass = { ...begun, isLastTry: tries === 1, lastShared: await readLastShared(begun) }
    await settleLastBatch(pass)
    await pull({ ...pass, onStored: sendNowAndThen(pass) }, isForced && tries === TRIES).catch(
      async (error) => {
        if (error instanceof SilentCloud) await sendAfterFailure(pass)
        throw error
      },
    )
    await restoreNeededRecords(pass)
    if (await push(pass, isForced)) return
  }
}

/** Sends the changes of this device now and then while a long answer arrives. */
function sendNowAndThen(pass: Pass) {
  let sentAt = Date.now()
  return async (knownUpTo: number) => {
    if (Date.now() - sentAt < SEND_AFTER) return
    await trySending(pass, knownUpTo)
    sentAt = Date.now()
  }
}

/** The answer was too long for the line: a short change may get through all the same. */
async function sendAfterFailure(pass: Pass) {
  const held = await readDataSet(pass.device)
  if (held?.pulledAt) await trySending(pass, held.readUpTo ?? held.pulledAt)
}

const trySending = (pass: Pass, knownUpTo: number) =>
  sendMeanwhile({ ...pass, knownUpTo, isLastTry: false }).catch((error) => {
    if (isReset(error)) throw error
    console.warn('[sync] nothing could be sent meanwhile:', error)
  })

/** Whether the synchronisation has failed for a day. A missing connection doesn't count: then waiting is enough. */
async function isStuck(device: Device, error: unknown) {
  const held = await readDataSet(device)
  if (!held) return false
  const { ownerId, failingSince = null } = held
  // Either way, since the phone's date may have been ahead.
  if (failingSince !== null) return Math.abs(Date.now() - failingSince) > DAY
  if (!isOffline(error)) await updateDataSet(device, ownerId, { failingSince: Date.now() })
  return false
}
