import type { DocumentData } from 'firebase/firestore'
import { deviceStorage } from '../business/persisted'

/** A notice on its way. It waits on the device until it has arrived, also while the app is closed. */
export interface WaitingNotice {
  /** Of its documents: whoever has it already isn't told again. */
  id: string
  /** Who has caused it: nobody else may send it. */
  from: string
  /** A user, or the owner of a business whose people are all told. */
  to: string
  isOfBusiness: boolean
  document: DocumentData
}

const STORED = 'notices-to-send'
/** After weeks without a connection the latest are enough. */
const MOST = 100

const memory = deviceStorage<WaitingNotice[]>()

let last = Promise.resolve()

/** One change after the other, or one of them would be lost. What can't be kept is still sent as long as the app runs. */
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

/** With the records of a business goes what was to be told about them. */
export const forgetWaiting = () => change(() => [])
