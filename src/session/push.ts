import { doc, runTransaction, serverTimestamp, type Transaction } from 'firebase/firestore'
import type { Change } from '../database'
import { toDocument } from './cloudDocuments'
import type { Pass } from './pass'

/** Firestore takes 500 writes at once, and counts a server time as one more. */
const BATCH = 250
/** When so many are refused, it isn't about single records: no need to search for them any more. */
const SEARCHED_FOR = 20
/** Answers that will be the same next time. */
const REFUSALS = ['permission-denied', 'invalid-argument', 'not-found']

/** Sends what changed here, and gives the number of changes that the cloud refused. They stay in the outbox. */
export async function push(pass: Pass): Promise<number> {
  const { device, ownerId } = pass
  const refused: Change[] = []
  let after = 0
  for (let left = await device.database.pendingCount(); left > 0; ) {
    const { upTo, changes } = await device.database.takeChanges(after)
    if (upTo === after) break
    const own = changes.filter((change) => isOf(ownerId, change))
    refused.push(...changes.filter((change) => !isOf(ownerId, change)))
    for (let start = 0; start < own.length; start += BATCH) {
      await send(pass, own.slice(start, start + BATCH), refused)
    }
    await device.database.confirmChanges(upTo, refused)
    after = upTo
    left -= changes.length
  }
  if (device.owesSignal) await signal(pass)
  if (refused.length) console.error('[sync] refused:', refused.slice(0, SEARCHED_FOR).map(nameOf).join(', '))
  return refused.length
}

/** A screen may still save a record of the business that was open before. It must not end up in this one. */
const isOf = (ownerId: string, { row }: Change) => !row?.user_id || row.user_id === ownerId

const nameOf = ({ table, id }: Change) => `${table}/${id}`

/** The cloud refuses a whole batch for one record, so it is halved until that record is found. */
async function send(pass: Pass, changes: Change[], refused: Change[]): Promise<void> {
  try {
    await commit(pass, changes)
    pass.device.owesSignal = true
  } catch (thrown) {
    const { code = '' } = thrown as { code?: string }
    if (!REFUSALS.includes(code)) throw thrown
    const [change] = changes
    if (changes.length > 1 && refused.length < SEARCHED_FOR) {
      const half = Math.ceil(changes.length / 2)
      await send(pass, changes.slice(0, half), refused)
      await send(pass, changes.slice(half), refused)
    } else if (changes.length === 1 && Array.isArray(change?.columns)) {
      // Perhaps the document is gone: its deletion has expired, or somebody cleaned up. Then it comes back whole.
      await send(pass, [{ ...change, columns: 'all' }], refused)
    } else refused.push(...changes)
  }
}

const commit = (pass: Pass, changes: Change[]) =>
  writeOnce(pass, (transaction) => {
    for (const change of changes) {
      const reference = doc(pass.device.firestore, change.table, change.id)
      const fields = toDocument(change, pass.ownerId, pass.startedAt)
      // Some columns alone must never make a new document.
      if (Array.isArray(change.columns)) transaction.update(reference, fields)
      else transaction.set(reference, fields, { merge: true })
    }
  })

/**
 * Without a connection this fails. The SDK's other writes would wait in memory and arrive at any later time, over what
 * somebody else has written meanwhile.
 */
const writeOnce = ({ device, ask }: Pass, write: (transaction: Transaction) => void) =>
  ask(runTransaction(device.firestore, async (transaction) => write(transaction), { maxAttempts: 1 }))

/** Tells all devices of the business that there is something new. Should it fail, the next pass tells them. */
async function signal(pass: Pass) {
  const { device, ownerId } = pass
  const news = { last_updated: serverTimestamp(), force_refresh_ms: Date.now(), updated_by: 'device' }
  try {
    await writeOnce(pass, (transaction) => {
      transaction.set(doc(device.firestore, 'sync_metadata', ownerId), news, { merge: true })
    })
    device.owesSignal = false
  } catch (error) {
    console.warn('[sync] the signal failed:', error)
  }
}
