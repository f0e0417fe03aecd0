import { doc, runTransaction, serverTimestamp, type Transaction } from 'firebase/firestore'
import type { Change } from '../../database'
import { toDocument } from './cloudDocuments'
import type { Pass } from './pass'

/** Firestore takes 500 writes at once, and counts a server time as one more. */
const BATCH = 250
/** So many refused records are searched for in one pass; the next one goes on. */
const SEARCHED_FOR = 20
/** Answers that will be the same next time. */
const REFUSALS = ['permission-denied', 'invalid-argument', 'not-found']
/** Until then nobody will have changed the access rules. */
const ASKED_AGAIN_AFTER = 600_000

/** Sends what changed here, and gives the number of changes that the cloud refused. They stay in the outbox. */
export async function push(pass: Pass): Promise<number> {
  const { database, batches } = pass.device
  const hopeless: Change[] = []
  const refused: Change[] = []
  let after = 0
  for (let left = await database.pendingCount(); left > 0; ) {
    const { upTo, changes } = await database.takeChanges(after)
    if (upTo === after) break
    const waiting = sortOut(pass, changes, hopeless)
    while (waiting.length) {
      await send(pass, takeBatch(waiting, batches.amount), refused)
      // At once: what is sent twice undoes what others have changed meanwhile.
      await database.confirmChanges(upTo, [...hopeless, ...refused, ...waiting])
    }
    after = upTo
    left -= changes.length
  }
  if (pass.device.owesSignal) await signal(pass)
  if (refused.length) console.error('[sync] refused:', refused.slice(0, SEARCHED_FOR).map(nameOf).join(', '))
  return hopeless.length + refused.length
}

const nameOf = ({ table, id }: Change) => `${table}/${id}`
const contentOf = ({ row }: Change) => JSON.stringify(row ?? null)

/** What should be sent now. Refused records come last, and not too often: they must not hold up the others. */
function sortOut({ device, ownerId }: Pass, changes: Change[], hopeless: Change[]): Change[] {
  const fresh: Change[] = []
  const again: Change[] = []
  for (const change of changes) {
    const refusal = device.refused.get(nameOf(change))
    const isKnown = refusal?.content === contentOf(change) && Date.now() - refusal.at < ASKED_AGAIN_AFTER
    // A screen may still save a record of the business that was open before. It must not end up in this one.
    const isForeign = change.row?.user_id && change.row.user_id !== ownerId
    if (isKnown || isForeign) hopeless.push(change)
    else (refusal ? again : fresh).push(change)
  }
  return [...fresh, ...again]
}

/** Removes from the list what goes into one batch: one record at least. */
function takeBatch(waiting: Change[], size: number) {
  let count = 0
  for (let weight = 0; count < Math.min(waiting.length, BATCH) && weight < size; count++) {
    weight += contentOf(waiting[count]!).length
  }
  return waiting.splice(0, count)
}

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
    } else {
      refused.push(...changes)
      if (changes.length > 1) return
      pass.device.refused.set(nameOf(change!), { content: contentOf(change!), at: Date.now() })
    }
  }
}

const commit = (pass: Pass, changes: Change[]) =>
  pass.device.batches.measure(
    writeOnce(pass, (transaction) => {
      for (const change of changes) {
        const reference = doc(pass.device.firestore, change.table, change.id)
        const fields = toDocument(change, pass.ownerId, pass.startedAt)
        // Some columns alone must never make a new document.
        if (Array.isArray(change.columns)) transaction.update(reference, fields)
        else transaction.set(reference, fields, { merge: true })
      }
    }),
    () => changes.reduce((sum, change) => sum + contentOf(change).length, 0),
  )

/**
 * Without a connection this fails. The SDK's other writes would wait in memory and arrive at any later time, over what
 * somebody else has written meanwhile.
 */
const writeOnce = ({ device, wait }: Pass, write: (transaction: Transaction) => void) => {
  const written = runTransaction(device.firestore, async (transaction) => write(transaction), {
    maxAttempts: 1,
  })
  return wait(device.reachability.whileReachable(written))
}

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
