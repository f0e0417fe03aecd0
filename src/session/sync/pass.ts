import { keepCloudTime } from '../../database/cloud/cloudTime'
import { readDataSet } from './dataSet/dataSetRow'
import type { Device } from './device'
import { resetError, type Wait } from './run/turns'

/** One exchange with the cloud: first everything new from there, then the changes of this device. */
export interface Pass {
  device: Device
  ownerId: string
  /** The name under which the cloud knows this device. */
  deviceId: string
  /** The last batch that the device knows to have arrived there. */
  lastBatch: string | null
  /** The cloud's time at the beginning. */
  startedAt: number
  /** Others were faster several times: now it sends whatever they do. */
  isLastTry?: boolean
  /** Waits for the cloud as long as the pass is wanted. */
  wait: Wait
}

/** Begins one within a turn. Fails when the records of the business have left the device. */
export async function beginPass(device: Device, ownerId: string, wait: Wait): Promise<Pass> {
  const { reachability, database } = device
  const held = await readDataSet(device)
  if (held?.ownerId !== ownerId) throw resetError()
  const startedAt = await wait(reachability.cloudTime())
  await keepCloudTime(Date.now() + reachability.clockDifference, database)
  return {
    device,
    ownerId,
    deviceId: held.deviceId,
    lastBatch: held.lastBatch,
    startedAt,
    wait,
  }
}
