import { documentId, orderBy, type QueryDocumentSnapshot, query, Timestamp, where } from 'firebase/firestore'
import { updateDataSet } from '../dataSet/dataSetRow'
import type { Pass } from '../pass'
import { type Page, pagesOf, recordsOf, sortOut } from './pages'
import { showProgress } from './progress'

/** Writes that were under way when the last pass began carry a slightly older time. */
const OVERLAP = 30_000

export const isLater = (time: number) => where('last_modified_at', '>=', Timestamp.fromMillis(time))

/** When the only batch was written that has changed a table since it was read. */
export type BatchTimes = Partial<Record<string, number>>

interface Start {
  /** When the last pass began that has read everything. */
  pulledAt: number
  /** Up to there an interrupted pass has read the changes. */
  readUpTo: number | null
  /** What was written since then is looked for. */
  since: number
  batchTimes?: BatchTimes
}

/** The changes of one table, oldest first, as far as they are read and not stored yet. */
interface Changes {
  table: string
  pages: AsyncGenerator<Page, undefined>
  documents: QueryDocumentSnapshot[]
  isAll: boolean
}

/**
 * Brings what changed since the last pass. Few changes arrive in one write. Many are stored as they are read, in the
 * order in which they were made: nobody sees a sale without its lines, and after a break it goes on from there. All
 * tables are asked at once, since on the road each answer takes a second. Gives the time that the next pass must look
 * back to.
 */
export async function pullChanges(
  pass: Pass,
  names: readonly string[],
  { pulledAt, readUpTo, since, batchTimes = {} }: Start,
): Promise<number> {
  const { device, ownerId, startedAt } = pass
  const from = readUpTo ?? since - OVERLAP
  // What an interrupted pass had read of its own last minutes must be looked at once more.
  const completeAt = from > pulledAt - OVERLAP ? pulledAt : startedAt
  const tables = names.map((table, index): Changes => {
    showProgress(table, index / names.length)
    const changed = query(
      recordsOf(pass, table),
      isLater(batchTimes[table] ?? from),
      orderBy('last_modified_at'),
      orderBy(documentId()),
    )
    return { table, pages: pagesOf(pass, table, changed), documents: [], isAll: false }
  })
  for (;;) {
    await Promise.all(tables.map(readOn))
    const [upTo] = tables
      .filter(({ isAll }) => !isAll)
      .map(({ documents }) => timeOf(documents.at(-1)!))
      .sort((a, b) => (a < b ? -1 : 1))
    await store(pass, tables, upTo)
    if (!upTo) return completeAt
    const time = upTo.toMillis()
    await updateDataSet(device, ownerId, {
      readUpTo: time,
      pulledAt: Math.min(time + OVERLAP, completeAt),
    })
  }
}

const timeOf = (document: QueryDocumentSnapshot): Timestamp => document.get('last_modified_at')

/** What was sent together has one time, and is stored together: so the next time must be in sight. */
async function readOn(changes: Changes) {
  const { documents, pages } = changes
  while (!changes.isAll && (!documents[0] || timeOf(documents[0]).isEqual(timeOf(documents.at(-1)!)))) {
    const { value } = await pages.next()
    documents.push(...value!.documents)
    changes.isAll = value!.isLast
  }
}

/** Stores what changed before a time, or everything. */
async function store({ device, startedAt }: Pass, tables: Changes[], upTo?: Timestamp) {
  const found = tables.map((changes) => {
    const later = upTo ? changes.documents.findIndex((document) => timeOf(document) >= upTo) : -1
    const count = later < 0 ? changes.documents.length : later
    return { table: changes.table, ...sortOut(changes.documents.splice(0, count), startedAt) }
  })
  const news = found.filter(({ rows, deleted }) => rows.length || deleted.length)
  if (!news.length) return
  await device.database.receive(
    Object.fromEntries(news.map(({ table, rows }) => [table, rows])),
    Object.fromEntries(news.map(({ table, deleted }) => [table, deleted])),
  )
}
