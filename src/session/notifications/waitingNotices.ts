import AsyncStorage from '@react-native-async-storage/async-storage'
import type { DocumentData } from 'firebase/firestore'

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

let last: Promise<unknown> = Promise.resolve()

/** One change after the other, or one of them would be lost. What can't be kept is still sent as long as the app runs. */
function change(work: (notices: WaitingNotice[]) => WaitingNotice[]): Promise<void> {
  const next = last.then(async () => {
    const notices = work(await readWaiting())
    await AsyncStorage.setItem(STORED, JSON.stringify(notices.slice(-MOST)))
  })
  last = next.catch((error) => console.warn('[notifications] the notices that wait:', error))
  return last as Promise<void>
}

export async function readWaiting(): Promise<WaitingNotice[]> {
  const notices: unknown = JSON.parse((await AsyncStorage.getItem(STORED)) ?? '[]')
  return Array.isArray(notices) ? notices : []
}

export const keepWaiting = (notice: WaitingNotice) =>
  change((notices) => [...notices.filter(({ id }) => id !== notice.id), notice])

export const endWaiting = (sent: WaitingNotice) =>
  change((notices) => notices.filter(({ id }) => id !== sent.id))

/** With the records of a business goes what was to be told about them. */
export const forgetWaiting = () => change(() => [])
