import { dataSet } from '../../../database/cloud/dataSet'
import { clearLocationFixMark } from '../../../database/file/dbFixes'
import { LATE, within } from '../../../lib/within'
import { useNotificationsStore } from '../../notifications/useNotificationsStore'
import { forgetWaiting } from '../../notifications/waitingNotices'
import { type Device, thisDevice } from '../device'
import { sync } from '../run/sync'
import { resetError } from '../run/turns'
import { readDataSet } from './dataSetRow'

/** When no change has reached the cloud for so long, the user is asked about them. */
const PATIENCE = 20_000

interface Options {
  /** The user knows that the changes are lost, and wants to go on. */
  discard?: boolean
}

/**
 * Takes the business off this device, once its changes are in the cloud. The result is the number of changes that hold
 * it up; 0 means that it is gone. Offline too, `discard` always works:
 *
 *     const unsent = await leaveDataSet()
 *     if (unsent && (await confirm(…))) await leaveDataSet({ discard: true })
 */
export async function leaveDataSet({ discard = false }: Options = {}, device: Device = thisDevice) {
  const { database, turns } = device
  if (!discard && (await database.pendingCount())) await sendChanges(device)
  const unsent = discard ? 0 : await database.pendingCount()
  if (unsent) return unsent

  turns.interrupt()
  // Something may be saved until the last moment.
  if (!(await turns.take(() => database.reset({ ifSent: !discard })))) return database.pendingCount()
  await clearLocationFixMark()
  // Notices name customers and sums, too.
  useNotificationsStore.getState().clearAll()
  await forgetWaiting()
  return 0
}

/** Sends as long as changes leave, however many there are. */
async function sendChanges(device: Device) {
  const held = await readDataSet(device)
  if (!held) return
  // Why it failed doesn't matter here: what is left over tells enough.
  const sent = sync(held.ownerId, device).catch(() => {})
  for (let before = Number.POSITIVE_INFINITY; ; ) {
    const left = await device.database.pendingCount()
    if (left >= before || (await within(PATIENCE, sent)) !== LATE) return
    before = left
  }
}

/**
 * Makes this device ready for an owner's records. His own stay, those of another owner leave first. The result is the
 * number of the other's changes that hold it up; 0 means that the data set is open.
 */
export async function openDataSet(ownerId: string, options: Options = {}, device: Device = thisDevice) {
  const held = await readDataSet(device)
  if (held?.ownerId === ownerId) return 0
  const unsent = held ? await leaveDataSet(options, device) : 0
  if (unsent) return unsent

  await device.turns.take(() =>
    device.database.write('openDataSet', async (tx) => {
      const [other] = await tx.select().from(dataSet)
      if (!other) await tx.insert(dataSet).values({ ownerId })
      else if (other.ownerId !== ownerId) throw resetError()
    }),
  )
  return 0
}
