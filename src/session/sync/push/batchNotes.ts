import { doc } from 'firebase/firestore'
import type { Pass } from '../pass'

// Notes in the cloud about what has arrived there: one for each device, and one for each name in `Note`s of other files.

export const noteOf = ({ device, ownerId }: Pass, name: string) =>
  doc(device.firestore, 'sync_metadata', ownerId, 'devices', name)

export interface BatchNote {
  batch: string
  /** In the note of a device: the number of the last save that has arrived with all before it. */
  upTo: number
}

export async function readNote<Note>(pass: Pass, name: string): Promise<Partial<Note>> {
  const note = await pass.wait(pass.device.reachability.read(noteOf(pass, name)))
  return (note.data() ?? {}) as Partial<Note>
}
