import type { Transaction } from 'firebase/firestore'
import type { Change } from '../../../database'
import type { Pass } from '../pass'
import { findDocument, sortOut } from '../pull/pages'
import { type BatchNote, noteOf, readNote } from './batchNotes'

const NOTE = 'shared'

/** What the SDK says when two devices write the same document at the same moment. */
export const isContention = (error: unknown) =>
  ['aborted', 'already-exists', 'failed-precondition'].includes((error as { code?: string }).code ?? '')

class Outdated extends Error {}

/**
 * Records that several devices may make, each for itself. Those that another one has made since the last pull must be
 * joined, not wiped out: so they are looked for before a batch goes, and it fails if others have sent any meanwhile.
 */
export class SharedRecords {
  private readonly known = new Set<string>()
  /** The last batch with such records, whoever sent it. */
  private last?: string

  constructor(private readonly pass: Pass) {}

  /** Whether some of these were there: then there is less to send than the batch says. */
  async join(changes: Change[]): Promise<boolean> {
    const { device, startedAt } = this.pass
    const unknown = changes.filter(({ id, isShared }) => isShared && !this.known.has(id))
    if (!unknown.length) return false
    this.last ??= (await readNote<BatchNote>(this.pass, NOTE)).batch ?? ''
    const documents = await Promise.all(unknown.map(({ table, id }) => findDocument(this.pass, table, id)))
    for (const [index, { table, id }] of unknown.entries()) {
      this.known.add(id)
      const document = documents[index]
      if (!document) continue
      const { rows, deleted } = sortOut([document], startedAt)
      await device.database.receive({ [table]: rows }, { [table]: deleted })
    }
    return documents.some(Boolean)
  }

  /** Part of the transaction that sends a batch with such records. */
  async guard(transaction: Transaction, batch: string) {
    const note = noteOf(this.pass, NOTE)
    if (((await transaction.get(note)).get('batch') ?? '') !== this.last) throw new Outdated()
    transaction.set(note, { batch })
  }

  arrived(batch: string) {
    this.last = batch
  }

  /** Whether a batch failed because of another device. Then they must be looked for again. */
  isOutdated(error: unknown): boolean {
    const isOutdated = error instanceof Outdated || isContention(error)
    if (isOutdated) {
      this.last = undefined
      this.known.clear()
    }
    return isOutdated
  }
}
