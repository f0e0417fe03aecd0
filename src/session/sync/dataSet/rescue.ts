import { type Device, thisDevice } from '../device'
import { beginPass } from '../pass'
import { push, settleLastBatch } from '../push/push'
import { sync } from '../run/sync'
import { isCloudTrouble } from '../syncProblems'
import { readDataSet } from './dataSetRow'

/**
 * Sends what can still be read of a damaged file, before it is deleted. Gives the number of changes that couldn't be sent,
 * or undefined if they can't be counted. Fails while the cloud can't be reached: it has the only other copy.
 */
export async function rescueChanges(device: Device = thisDevice): Promise<number | undefined> {
  await device.reachability.cloudTime()
  try {
    const held = await readDataSet(device)
    if (!held) return 0
    // Storing what comes from the cloud may fail on the damaged page. Then only sending is tried.
    await sync(held.ownerId, device).catch(() => send(device, held.ownerId))
    return await device.database.pendingCount()
  } catch (error) {
    // This fails if the connection was lost meanwhile: the changes may still be sent later.
    await device.reachability.cloudTime()
    if (isCloudTrouble(error)) throw error
    console.warn('[rescue] the changes can no longer be sent:', error)
    return device.database.pendingCount().catch(() => undefined)
  }
}

const send = (device: Device, ownerId: string) =>
  device.turns.take(async (wait) => {
    const pass = { ...(await beginPass(device, ownerId, wait)), isLastTry: true }
    await settleLastBatch(pass)
    await push(pass, false)
  })
