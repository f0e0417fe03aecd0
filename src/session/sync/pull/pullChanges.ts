import { documentId, orderBy, type QueryDocumentSnapshot, query, Timestamp, where } from 'firebase/firestore'
import { updateDataSet } from '../dataSet/dataSetRow'
import type { Pass } from '../pass'
import { type Page, pagesOf, recordsOf, splitDeleted } from './pages'
import { showProgress } from './progress'

/** How far a pass looks back, in ms: writes that were under way when the last one began have a slightly older time. */
const OVERLAP = 30_000

export const isLater = (time: number) => where('last_modified_at', '>=', Timestamp.fromMillis(time))

/** By table: when the one batch was written that has changed it since this device has read it. */
export type BatchTimes = Partial<Record<string, number>>

interface Start {
  /** When the last complete pass began. */
  pulledAt: number
  /** The time of the last change that an interrupted pass has read. */
  readUpTo: number | null
  /** Changes since then are read. */
  since: number
  batchTimes?: BatchTimes
}

/** The changes of one table that are read and not stored yet, oldest first. */
interface Changes {
  table: string
  pages: AsyncGenerator<Page, undefined>
  documents: QueryDocumentSnapshot[]
  isAll: boolean
}

/**
 * Downloads what changed since the last pass, and gives the time from which the next one must read. Changes are stored in
 * the order in which they were made, across all tables, and so many at once as are read: nobody sees a sale without its
 * lines, and after an interruption the next pass goes on from there. All tables are asked at once, since on a slow line
 * each answer takes a second.
 */
export async function pullChanges(
  pass: Pass,
  names: readonly string[],
  { pulledAt, readUpTo, since, batchTimes = {} }: Start,
): Promise<number> {
  const { device, ownerId, startedAt } = pass
  const from = readUpTo ?? since - OVERLAP
  // After an interrupted pass, changes during its own time may be missing: the next pass reads from its beginning again.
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
    await pass.onStored?.(time)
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

/** Stores what changed before a time, or without one everything that is read. */
async function store({ device, startedAt }: Pass, tables: Changes[], upTo?: Timestamp) {
  const found = tables.map((changes) => {
    const later = upTo ? changes.documents.findIndex((document) => timeOf(document) >= upTo) : -1
    const count = later < 0 ? changes.documents.length : later
    return { table: changes.table, ...splitDeleted(changes.documents.splice(0, count), startedAt) }
  })
  const news = found.filter(({ rows, deleted }) => rows.length || deleted.length)
  if (!news.length) return
  await device.database.receive(
    Object.fromEntries(news.map(({ table, rows }) => [table, rows])),
    Object.fromEntries(news.map(({ table, deleted }) => [table, deleted])),
  )
}
