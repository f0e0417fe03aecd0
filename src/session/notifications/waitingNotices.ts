import type { DocumentData } from 'firebase/firestore'
import { deviceStorage } from '../business/persisted'

/** A notice that hasn't reached everybody yet. It is kept on the device, also while the app is closed. */
export interface WaitingNotice {
  /** The id of its document with each recipient: who has it already doesn't get it again. */
  id: string
  /** The user who sends it: after a sign-out nobody else may. */
  from: string
  /** The uid of the recipient, or with `isOfBusiness` that of the owner: then all members get it. */
  to: string
  isOfBusiness: boolean
  document: DocumentData
}

const STORED = 'notices-to-send'
/** How many are kept: after weeks without a connection the latest ones are enough. */
const MOST = 100

const memory = deviceStorage<WaitingNotice[]>()

let last = Promise.resolve()

/** Changes the kept list. One change waits for the other, or one of them would be lost. */
function change(work: (notices: WaitingNotice[]) => WaitingNotice[]): Promise<void> {
  last = last.then(async () => {
    const notices = work(await readWaiting())
    await memory.setItem(STORED, { state: notices.slice(-MOST) })
  })
  return last
}

export const readWaiting = async (): Promise<WaitingNotice[]> => (await memory.getItem(STORED))?.state ?? []

export const keepWaiting = (notice: WaitingNotice) =>
  change((notices) => [...notices.filter(({ id }) => id !== notice.id), notice])

export const endWaiting = (sent: WaitingNotice) =>
  change((notices) => notices.filter(({ id }) => id !== sent.id))

/** Drops them all, when the records that they are about leave the device. */
export const forgetWaiting = () => change(() => [])
