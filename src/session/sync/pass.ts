import { noteDate } from '../../database/cloud/cloudClock'
import { keepClockDifference } from '../../database/cloud/cloudTime'
import { readDataSet } from './dataSet/dataSetRow'
import type { Device } from './device'
import { resetError, type Wait } from './run/turns'

/** One exchange with the cloud: first everything new from there, then the changes of this device. */
export interface Pass {
  device: Device
  ownerId: string
  /** The name of this device's note in the cloud. */
  deviceId: string
  /** The id of the last batch that has arrived there, as far as this device knows. */
  lastBatch: string | null
  /** The cloud's time at the beginning. */
  startedAt: number
  /** The cloud's time when the last complete download before this pass began. */
  pulledBefore: number | null
  /** The cloud's time up to which this device has read what others have changed. */
  knownUpTo: number
  /** Whether the date may have been changed since this device's clock was compared with the cloud's; see `noteDate`. */
  isDateChanged: () => boolean
  /** The id of the last batch with records that several devices may create, from before the cloud was read; see `SharedRecords`. */
  lastShared?: string
  /** Called while much is read, each time that some of it is stored. */
  onStored?: (knownUpTo: number) => Promise<void>
  /** The last of several tries: this one sends even if others have changed the same documents meanwhile. */
  isLastTry?: boolean
  /** Waits for the cloud, and fails as soon as the pass is interrupted. */
  wait: Wait
}

/** Begins a pass within a turn. Fails when the device no longer holds records of the business. */
export async function beginPass(device: Device, ownerId: string, wait: Wait): Promise<Pass> {
  const { reachability, database } = device
  const held = await readDataSet(device)
  if (held?.ownerId !== ownerId) throw resetError()
  // Before the question: while its answer is on the way, the date may change, too.
  const isDateChanged = noteDate()
  const startedAt = await wait(reachability.cloudTime())
  await keepClockDifference(reachability.clockDifference, database)
  return {
    device,
    ownerId,
    deviceId: held.deviceId,
    lastBatch: held.lastBatch,
    startedAt,
    pulledBefore: held.pulledAt,
    knownUpTo: startedAt,
    isDateChanged,
    wait,
  }
}
