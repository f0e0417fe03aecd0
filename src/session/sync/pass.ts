import type { Device } from './device'

/** One exchange with the cloud: first everything new from there, then the changes of this device. */
export interface Pass {
  device: Device
  ownerId: string
  /** The name under which the cloud knows this device. */
  deviceId: string
  /** The cloud's time at the beginning. */
  startedAt: number
  /** Waits for the cloud as long as the pass is wanted. */
  wait<T>(work: Promise<T>): Promise<T>
}
