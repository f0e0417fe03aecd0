import { type DocumentSnapshot, doc } from 'firebase/firestore'
import type { Pass } from '../pass'

// Notes in the cloud about what has arrived there: one of each device, and two that all devices share. The access rules say
// what they may hold, but an odd one may be older than these rules.

export const noteOf = ({ device, ownerId }: Pass, name: string) =>
  doc(device.firestore, 'sync_metadata', ownerId, 'devices', name)

export interface BatchNote {
  /** The id of the last batch. */
  batch?: string
  /** In the note of a device: the number of the last save that has arrived with all before it. */
  upTo?: number
}

export const readNote = (pass: Pass, name: string): Promise<DocumentSnapshot> =>
  pass.wait(pass.device.reachability.read(noteOf(pass, name)))

/** What a note says of the last batch. Fields of another type count as missing. */
export function toBatchNote(note: DocumentSnapshot): BatchNote {
  const batch = note.get('batch')
  const upTo = note.get('upTo')
  return {
    batch: typeof batch === 'string' ? batch : undefined,
    upTo: Number.isSafeInteger(upTo) ? upTo : undefined,
  }
}
