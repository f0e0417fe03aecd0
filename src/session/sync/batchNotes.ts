import { collection, doc, documentId, query, where } from 'firebase/firestore'
import type { Pass } from './pass'

// In the cloud stands which batch was the last to arrive: from each device, and of the records that all may make.

const notes = ({ device, ownerId }: Pass) => collection(device.firestore, 'sync_metadata', ownerId, 'devices')

export const noteOf = (pass: Pass, name: string) => doc(notes(pass), name)

export interface BatchNote {
  batch: string
  /** Of a device: nothing that it had saved until then was left to send. */
  upTo: number
}

export async function readNote<Note>(pass: Pass, name: string): Promise<Partial<Note>> {
  const note = query(notes(pass), where(documentId(), '==', name))
  const { docs } = await pass.wait(pass.device.reachability.read(note))
  return (docs[0]?.data() ?? {}) as Partial<Note>
}
