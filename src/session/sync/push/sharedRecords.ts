import { sql } from 'drizzle-orm'
import type { Transaction } from 'firebase/firestore'
import type { Change } from '../../../database'
import type { Pass } from '../pass'
import { findDocument, splitDeleted } from '../pull/pages'
import { noteOf, readNote, toBatchNote } from './batchNotes'

const NOTE = 'shared'

/** How often in a row a batch may fail because of other devices. More often, something is wrong that no new try mends. */
const MOST_FAILURES = 10

/** Whether an error means that two devices have written the same document at the same moment. */
export const isContention = (error: unknown) =>
  ['aborted', 'already-exists', 'failed-precondition'].includes((error as { code?: string }).code ?? '')

class Outdated extends Error {}

const readLast = async (pass: Pass) => toBatchNote(await readNote(pass, NOTE)).batch ?? ''

/**
 * Gives the id of the last batch with such records, if this device has some to send. For the beginning of a pass: what was sent up
 * to that batch is known once the pass has read the cloud.
 */
export async function readLastShared(pass: Pass): Promise<string | undefined> {
  const [waits] = await pass.device.database.db.values(sql`select 1 from outbox where is_shared limit 1`)
  return waits && readLast(pass)
}

/**
 * Guards records that several devices may create, each for itself, under the same id. Before a batch with such records is
 * sent, they are looked for in the cloud, and joined with those from there. If another device sends such records at the
 * same time, the batch fails, and they are looked for again. Where no device has sent any since the pass has read the cloud, there
 * is nothing to look for: an import has thousands.
 */
export class SharedRecords {
  /** Ids that were looked for. */
  private readonly known = new Set<string>()
  /** Whether this device knows all such records that the cloud has. */
  private isAllKnown = false
  /** The last batch with such records, whoever sent it. */
  private last?: string
  private failures = 0

  constructor(private readonly pass: Pass) {}

  /** Gives whether some of these records were in the cloud. Then the batch is out of date, and must be taken anew. */
  async join(changes: Change[]): Promise<boolean> {
    const { device, startedAt, lastShared } = this.pass
    const unknown = changes.filter(({ id, isShared }) => isShared && !this.known.has(id))
    if (!unknown.length || this.isAllKnown) return false
    if (this.last === undefined) {
      this.last = await readLast(this.pass)
      // Without the counts, something may not be read yet.
      this.isAllKnown = this.last === lastShared && !!device.seenCounts
      if (this.isAllKnown) return false
    }
    const documents = await Promise.all(unknown.map(({ table, id }) => findDocument(this.pass, table, id)))
    for (const [index, { table, id }] of unknown.entries()) {
      this.known.add(id)
      const document = documents[index]
      if (!document) continue
      const { rows, deleted } = splitDeleted([document], startedAt)
      await device.database.receive({ [table]: rows }, { [table]: deleted })
    }
    return documents.some(Boolean)
  }

  /** Part of the transaction that sends a batch with such records. */
  async guard(transaction: Transaction, batch: string) {
    const note = noteOf(this.pass, NOTE)
    if ((toBatchNote(await transaction.get(note)).batch ?? '') !== this.last) throw new Outdated()
    transaction.set(note, { batch })
  }

  arrived(batch: string) {
    this.last = batch
    this.failures = 0
  }

  /** Whether a batch failed because of another device. Then `join` looks for all records again. */
  isOutdated(error: unknown): boolean {
    const isOutdated = (error instanceof Outdated || isContention(error)) && ++this.failures < MOST_FAILURES
    if (isOutdated) {
      this.last = undefined
      this.isAllKnown = false
      this.known.clear()
    }
    return isOutdated
  }
}
