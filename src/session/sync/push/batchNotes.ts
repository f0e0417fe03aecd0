import { doc } from 'firebase/firestore'
import type { Pass } from '../pass'

// In the cloud stands which batch was the last to arrive: from each device, and of the records that all may make.

export const noteOf = ({ device, ownerId }: Pass, name: string) =>
  doc(device.firestore, 'sync_metadata', ownerId, 'devices', name)

export interface BatchNote {
  batch: string
  /** Of a device: nothing that it had saved until then was left to send. */
  upTo: number
}

export async function readNote<Note>(pass: Pass, name: string): Promise<Partial<Note>> {
  const note = await pass.wait(pass.device.reachability.read(noteOf(pass, name)))
  return (note.data() ?? {}) as Partial<Note>
}
