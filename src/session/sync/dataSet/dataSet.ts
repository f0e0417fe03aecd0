import { dataSet } from '../../../database/cloud/dataSet'
import { clearLocationFixMark } from '../../../database/records/dbFixes'
import { deleteUserFiles } from '../../../device/files'
import { LATE, within } from '../../../lib/within'
import { useNotificationsStore } from '../../notifications/useNotificationsStore'
import { forgetWaiting } from '../../notifications/waitingNotices'
import { type Device, thisDevice } from '../device'
import { sync } from '../run/sync'
import { resetError } from '../run/turns'
import { readDataSet } from './dataSetRow'

/** When no change has reached the cloud for so long, in ms, the user is asked what to do. */
const PATIENCE = 20_000

interface Options {
  /** The user knows that the changes are lost, and wants to go on. */
  discard?: boolean
}

/**
 * Removes the records and files of the open business from this device, once its changes are in the cloud. Gives the number of
 * changes that couldn't be sent; with 0 the records are gone. With `discard` they always go, also without a connection:
 *
 *     const unsent = await leaveDataSet()
 *     if (unsent && (await confirm(…))) await leaveDataSet({ discard: true })
 */
export async function leaveDataSet({ discard = false }: Options = {}, device: Device = thisDevice) {
  const { database, turns } = device
  const unsent = discard ? 0 : await sendChanges(device)
  if (unsent) return unsent

  turns.interrupt()
  // Changes may have been saved since the count: then nothing is removed.
  if (!(await turns.take(() => database.reset({ ifSent: !discard })))) return database.pendingCount()
  await clearLocationFixMark()
  await deleteUserFiles().catch((error) => console.warn('[dataSet] files of the user stay:', error))
  // Notices name customers and sums, too.
  useNotificationsStore.getState().clearAll()
  await forgetWaiting()
  return 0
}

/** Sends the changes of the open business, until no more of them arrive. Gives the number of those that are left. */
export async function sendChanges(device: Device = thisDevice): Promise<number> {
  const { database } = device
  const held = (await database.pendingCount()) ? await readDataSet(device) : undefined
  if (!held) return database.pendingCount()
  // What is left counts, whatever the reason.
  const sent = sync(held.ownerId, device).catch(() => {})
  for (let before = Number.POSITIVE_INFINITY; ; ) {
    const left = await database.pendingCount()
    if (left >= before || (await within(PATIENCE, sent)) !== LATE) return database.pendingCount()
    before = left
  }
}

/**
 * Makes this device ready for the records of a business. Records of another business are removed before that. Gives the
 * number of their changes that couldn't be sent; with 0 the device is ready.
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
