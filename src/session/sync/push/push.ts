import { getTableName, sql } from 'drizzle-orm'
import { doc, serverTimestamp, Timestamp, type Transaction } from 'firebase/firestore'
import type { Batch, Change } from '../../../database'
import type { Outcome } from '../../../database/cloud/outbox'
import { unlessDamaged } from '../../../database/file/errors'
import { schema } from '../../../database/schema'
import { MINUTE } from '../../../lib/dates'
import { offlineError } from '../../firebase/reachability'
import { toDocument } from '../cloudDocuments'
import type { Pass } from '../pass'
import { findDocument } from '../pull/pages'
import { noteOf, readNote, toBatchNote } from './batchNotes'
import { deleteForgottenRecords } from './deleteForgotten'
import { isContention, SharedRecords } from './sharedRecords'
import { checkCounts, countUncounted, countUp, isUncounted } from './tableCounts'
import { readEach, transact } from './transact'

/** Errors that the same batch would cause again. */
const REFUSALS = ['permission-denied', 'invalid-argument', 'not-found']
/** How long a refused change waits before it is tried again, in ms. */
export const ASKED_AGAIN_AFTER = 600_000

/** What must not be sent before this pass has joined it with the changes of others: documents, and records with lists. */
const JOINED = [...schema.documents, ...schema.lists.map(({ column }) => column.table)].map(
  getTableName,
) as string[]

/** Somebody else has changed a document since this pass has read the cloud. */
class Overtaken extends Error {}

/**
 * Sends the changes of this device, oldest first. Refused ones stay in the outbox for a later pass. Gives false when
 * another pass must begin first:
 * - Somebody else has changed one of the documents since this pass has read the cloud: the sums in it were worked out
 *   without that change.
 * - The date of this device was changed since this pass has compared the clocks: what was saved since may be dated ahead. A
 *   sale would be in no till until then, and a count hide all sales. The next pass corrects that.
 */
export async function push(pass: Pass, isForced: boolean): Promise<boolean> {
  const { database, batches } = pass.device
  const refusedBefore = Date.now() - (isForced ? 0 : ASKED_AGAIN_AFTER)
  const shared = new SharedRecords(pass)
  for (let parts = Number.POSITIVE_INFINITY; ; ) {
    const limits = { characters: batches.amount, parts, refusedBefore }
    const batch = await database.takeChanges(limits).catch(unlessDamaged)
    if (!batch) {
      // A page of the file is damaged. Changes on other pages can still be sent.
      if (parts === 1 && !(await database.skipChanges())) break
      parts = 1
      continue
    }
    if (!batch.parts) break
    if (pass.isDateChanged()) {
      // The phone has slept in each pass so far. Later it may be awake for long enough.
      if (pass.isLastTry) throw offlineError()
      return false
    }
    const outcome = (await shared.join(batch.changes)) ? 'lost' : await send(pass, batch, shared)
    if (outcome === 'overtaken') return false
    const isRefused = outcome === 'refused'
    // The cloud refuses a whole batch because of one record. Batches get smaller until the refused save is alone.
    const isFound = isRefused && batch.parts === 1 && !(await deleteForgottenRecords(pass, batch.changes))
    await database.settleChanges(batch.batch, isRefused && !isFound ? 'lost' : outcome)
    if (isFound) console.error('[sync] refused:', batch.changes.map(nameOf).join(', '))
    parts = isRefused ? Math.ceil(batch.parts / 2) : 2 * parts
  }
  if (pass.device.owesSignal) await signal(pass)
  return true
}

/**
 * Removes changes from the outbox that have arrived already: the answer to them was lost, or the database file was replaced
 * by a backup. Sent again, they would undo what others have changed since. Comes before anything is read.
 */
export async function settleLastBatch(pass: Pass): Promise<void> {
  const { device, deviceId, lastBatch } = pass
  const batch = await device.database.unsettledBatch()
  // The file can be replaced only while the app is closed, so one check after the start is enough.
  if (!batch && device.hasCheckedFile) return
  const last = toBatchNote(await readNote(pass, deviceId))
  if (batch) await device.database.settleChanges(batch, last.batch === batch ? 'arrived' : 'lost')
  if (last.upTo && last.batch !== batch && last.batch !== lastBatch) await forgetSent(pass, last.upTo)
  device.hasCheckedFile = true
}

/**
 * Removes changes from the outbox that were saved up to a number, and so have arrived. New records that the cloud lacks
 * stay: they were made in this copy of the file, while another copy was in use elsewhere.
 */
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

const nameOf = ({ table, id }: Change) => `${table}/${id}`

async function send(pass: Pass, batch: Batch, shared: SharedRecords): Promise<Outcome | 'overtaken'> {
  // A screen may have saved a record of the business that was open before: it must not be sent to this one.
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
  await checkCounts(pass)
  const own = noteOf(pass, deviceId)
  const write = async (transaction: Transaction) => {
    // Because of this read, an earlier batch that was given up, and is still on its way, fails if it arrives later.
    await transaction.get(own)
    if (!pass.isLastTry) await requireLatest(pass, transaction, changes)
    await shared?.guard(transaction, batch)
    transaction.set(own, { batch, upTo })
    countUp(pass, transaction, changes)
    for (const change of changes) {
      const reference = doc(device.firestore, change.table, change.id)
      const fields = toDocument(change, ownerId, startedAt)
      // `update` fails without the document: some columns alone must not become a new one.
      if (Array.isArray(change.columns)) transaction.update(reference, fields)
      else transaction.set(reference, fields, { merge: true })
    }
  }
  await device.batches.measure(transact(pass, write, characters), () => characters)
  device.owesSignal = true
  device.hasOddCounts = false
  shared?.arrived(batch)
}

async function requireLatest(pass: Pass, transaction: Transaction, changes: Change[]) {
  const { device, knownUpTo, startedAt } = pass
  // What was typed a while ago, like a price on a phone without network, may have a later value in the cloud by now.
  const mayBeOutdated = ({ typedAt = {} }: Change) =>
    Object.values(typedAt).some((time) => time! < startedAt - MINUTE)
  // Another device may have done the same before, and the earlier time stands.
  const hasHappened = ({ table, columns }: Change) =>
    schema.earliest.some((column) => getTableName(column.table) === table && columns.includes(column.name))
  const edited = changes.filter(
    (change) =>
      Array.isArray(change.columns) &&
      (JOINED.includes(change.table) || mayBeOutdated(change) || hasHappened(change)),
  )
  const isLater = (time: unknown) => time instanceof Timestamp && time.toMillis() > knownUpTo
  await readEach(edited, async ({ table, id }) => {
    const stored = await transaction.get(doc(device.firestore, table, id))
    if (isLater(stored.get('last_modified_at'))) throw new Overtaken()
  })
}

/** Tells all devices of the business that there is something new. If it fails, the next pass does it. */
async function signal(pass: Pass) {
  const { device, ownerId } = pass
  const now = Date.now()
  const news = {
    last_updated: serverTimestamp(),
    force_refresh_ms: now,
    updated_by: 'device',
    // Equal to the time above, which older versions of the app lack: see `isUncounted`.
    counted_ms: now,
  }
  try {
    await transact(pass, async (transaction) => {
      const reference = doc(device.firestore, 'sync_metadata', ownerId)
      if (isUncounted(await transaction.get(reference))) countUncounted(pass, transaction)
      // As a whole: nothing odd stays in what every device reads at each change.
      transaction.set(reference, news)
    })
    device.owesSignal = false
  } catch (error) {
    // Another device has signalled at the same moment: who hears that finds the changes of this one, too.
    if (isContention(error)) device.owesSignal = false
    else console.warn('[sync] the signal failed:', error)
  }
}
