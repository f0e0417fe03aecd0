import { type Device, thisDevice } from '../device'
import { beginPass } from '../pass'
import { push, settleLastBatch } from '../push/push'
import { sync } from '../run/sync'
import { isCloudTrouble } from '../syncProblems'
import { readDataSet } from './dataSetRow'

/**
 * Before a damaged file is deleted: sends what can still be read of it. Gives the number of changes that can't be sent,
 * and nothing where nobody can tell. Fails while the cloud can't be reached: nothing would come back from there.
 */
export async function rescueChanges(device: Device = thisDevice): Promise<number | undefined> {
  await device.reachability.cloudTime()
  try {
    const held = await readDataSet(device)
    if (!held) return 0
    // What comes from the cloud may belong on the damaged page. Then only the other way is left.
    await sync(held.ownerId, device).catch(() => send(device, held.ownerId))
    return await device.database.pendingCount()
  } catch (error) {
    // Lost on the way, even if only for a moment: better to wait than to lose changes.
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
