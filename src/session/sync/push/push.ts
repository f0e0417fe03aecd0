import { getTableName, sql } from 'drizzle-orm'
import { doc, runTransaction, serverTimestamp, Timestamp, type Transaction } from 'firebase/firestore'
import type { Batch, Change } from '../../../database'
import type { Outcome } from '../../../database/cloud/outbox'
import { isDamaged } from '../../../database/file/errors'
import { schema } from '../../../database/schema'
import { toDocument } from '../cloudDocuments'
import type { Pass } from '../pass'
import { findDocument } from '../pull/pages'
import { type BatchNote, noteOf, readNote } from './batchNotes'
import { deleteForgottenRecords } from './deleteForgotten'
import { isContention, SharedRecords } from './sharedRecords'
import { countUncounted, countUp, isUncounted } from './tableCounts'

/** Answers that will be the same next time. */
const REFUSALS = ['permission-denied', 'invalid-argument', 'not-found']
/** Until then nobody will have changed the access rules. */
export const ASKED_AGAIN_AFTER = 600_000

/** Each is a request of its own. More would fill a slow line until it seems dead. */
const READ_AT_ONCE = 10

const DOCUMENTS = schema.documents.map(getTableName) as string[]

class Overtaken extends Error {}

/**
 * Sends what changed here, oldest first. What the cloud refuses stays in the outbox for a later pass. Gives false when
 * somebody else has changed one of the documents since this pass has read the cloud: their sums were reckoned here
 * without that, and would stay wrong for everybody. So it must be read once more.
 */
export async function push(pass: Pass, isForced: boolean): Promise<boolean> {
  const { database, batches } = pass.device
  const refusedBefore = Date.now() - (isForced ? 0 : ASKED_AGAIN_AFTER)
  const shared = new SharedRecords(pass)
  for (let parts = Number.POSITIVE_INFINITY; ; ) {
    const limits = { characters: batches.amount, parts, refusedBefore }
    const batch = await database.takeChanges(limits).catch(unlessDamaged)
    if (!batch) {
      // A page of the file is damaged. What lies elsewhere can still be sent.
      if (parts === 1 && !(await database.skipChanges())) break
      parts = 1
      continue
    }
    if (!batch.parts) break
    const outcome = (await shared.join(batch.changes)) ? 'lost' : await send(pass, batch, shared)
    if (outcome === 'overtaken') return false
    const isRefused = outcome === 'refused'
    // The cloud refuses a whole batch for one record, so it gets smaller until it is clear whose save that is.
    const isFound = isRefused && batch.parts === 1 && !(await deleteForgottenRecords(pass, batch.changes))
    await database.settleChanges(batch.batch, isRefused && !isFound ? 'lost' : outcome)
    if (isFound) console.error('[sync] refused:', batch.changes.map(nameOf).join(', '))
    parts = isRefused ? Math.ceil(batch.parts / 2) : 2 * parts
  }
  if (pass.device.owesSignal) await signal(pass)
  return true
}

/**
 * After a lost answer, and where the file is an older copy of itself: what has arrived leaves the outbox, before anything
 * is read. Sent once more it would undo what others have changed since.
 */
export async function settleLastBatch(pass: Pass): Promise<void> {
  const { device, deviceId, lastBatch } = pass
  const batch = await device.database.unsettledBatch()
  // A file is replaced only while the app is closed.
  if (!batch && device.knowsFile) return
  const last = await readNote<BatchNote>(pass, deviceId)
  if (batch) await device.database.settleChanges(batch, last.batch === batch ? 'arrived' : 'lost')
  if (last.upTo && last.batch !== batch && last.batch !== lastBatch) await forgetSent(pass, last.upTo)
  device.knowsFile = true
}

/** Two copies of a file may both be in use: what is new in this one, and the cloud lacks, was never sent. */
async function forgetSent(pass: Pass, upTo: number) {
  const { db, write } = pass.device.database
  const made = await db.values<[string, string]>(
    sql`select distinct tbl, id from outbox where cols = '*' and save <= ${upTo}`,
  )
  const found = await Promise.all(made.map(([table, id]) => findDocument(pass, table, id)))
  const unsent = JSON.stringify(made.filter((_, index) => !found[index]))
  await write('forgetSent', (tx) =>
    tx.run(sql`delete from outbox where save <= ${upTo}
      and (tbl, id) not in (select value->>0, value->>1 from json_each(${unsent}))`),
  )
}

function unlessDamaged(error: unknown): undefined {
  if (!isDamaged(error)) throw error
}

const nameOf = ({ table, id }: Change) => `${table}/${id}`

async function send(pass: Pass, batch: Batch, shared: SharedRecords): Promise<Outcome | 'overtaken'> {
  // A screen may still save a record of the business that was open before. It must not end up in this one.
  if (batch.changes.some(({ row }) => row?.user_id && row.user_id !== pass.ownerId)) return 'refused'
  const hasShared = batch.changes.some(({ isShared }) => isShared)
  try {
    await commit(pass, batch, hasShared ? shared : undefined)
    return 'arrived'
  } catch (thrown) {
    if (hasShared && shared.isOutdated(thrown)) return 'lost'
    if (!pass.isLastTry && (thrown instanceof Overtaken || isContention(thrown))) return 'overtaken'
    const { code = '' } = thrown as { code?: string }
    if (!REFUSALS.includes(code)) throw thrown
    return 'refused'
  }
}

async function commit(pass: Pass, { batch, changes, characters, upTo }: Batch, shared?: SharedRecords) {
  const { device, ownerId, deviceId, startedAt } = pass
  const own = noteOf(pass, deviceId)
  const write = async (transaction: Transaction) => {
    // A batch that was given up may still be on its way. It no longer counts once this document has changed.
    await transaction.get(own)
    if (!pass.isLastTry) await requireLatest(pass, transaction, changes)
    await shared?.guard(transaction, batch)
    transaction.set(own, { batch, upTo })
    countUp(pass, transaction, changes)
    for (const change of changes) {
      const reference = doc(device.firestore, change.table, change.id)
      const fields = toDocument(change, ownerId, startedAt)
      // Some columns alone must never make a new document.
      if (Array.isArray(change.columns)) transaction.update(reference, fields)
      else transaction.set(reference, fields, { merge: true })
    }
  }
  await device.batches.measure(transact(pass, write, characters), () => characters)
  device.owesSignal = true
  shared?.arrived(batch)
}

async function requireLatest({ device, startedAt }: Pass, transaction: Transaction, changes: Change[]) {
  const edited = changes.filter(({ table, columns }) => Array.isArray(columns) && DOCUMENTS.includes(table))
  const isLater = (time: unknown) => time instanceof Timestamp && time.toMillis() > startedAt
  for (let start = 0; start < edited.length; start += READ_AT_ONCE) {
    const some = edited.slice(start, start + READ_AT_ONCE)
    const stored = await Promise.all(
      some.map(({ table, id }) => transaction.get(doc(device.firestore, table, id))),
    )
    if (stored.some((document) => isLater(document.get('last_modified_at')))) throw new Overtaken()
  }
}

/**
 * Without a connection this fails. The SDK's other writes would wait in memory and arrive at any later time, over what
 * somebody else has written meanwhile.
 */
const transact = (
  { device, wait }: Pass,
  work: (transaction: Transaction) => Promise<void>,
  characters?: number,
) => wait(device.reachability.write(runTransaction(device.firestore, work, { maxAttempts: 1 }), characters))

/** Tells all devices of the business that there is something new. Should it fail, the next pass tells them. */
async function signal(pass: Pass) {
  const { device, ownerId } = pass
  const now = Date.now()
  const news = {
    last_updated: serverTimestamp(),
    force_refresh_ms: now,
    updated_by: 'device',
    // Older versions don't count what they change.
    counted_ms: now,
  }
  try {
    await transact(pass, async (transaction) => {
      const reference = doc(device.firestore, 'sync_metadata', ownerId)
      if (isUncounted(await transaction.get(reference))) countUncounted(pass, transaction)
      transaction.set(reference, news, { merge: true })
    })
    device.owesSignal = false
  } catch (error) {
    // Another device has just signalled: whoever hears that finds this one's news, too.
    if (isContention(error)) device.owesSignal = false
    else console.warn('[sync] the signal failed:', error)
  }
}
