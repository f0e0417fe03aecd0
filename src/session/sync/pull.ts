import { sql } from 'drizzle-orm'
import {
  collection,
  documentId,
  limit,
  orderBy,
  type Query,
  type QueryDocumentSnapshot,
  query,
  startAfter,
  Timestamp,
  where,
} from 'firebase/firestore'
import type { CloudRow } from '../../database'
import { isOffline, offlineError } from '../firebase/reachability'
import { SYNC_TABLE_LABELS, toRow } from './cloudDocuments'
import { readDataSet, updateDataSet } from './dataSetRow'
import type { Pass } from './pass'
import { useSyncStore } from './useSyncStore'

const DAY = 86_400_000
/** Writes that were under way when the last pass began carry a slightly older time. */
const OVERLAP = 600_000
/** The cloud forgets deletions after 30 days: who stayed away for longer would keep what all others have deleted. */
const TOO_LONG = 25 * DAY

/** Where an interrupted download goes on. */
interface Loading {
  startedAt: number
  table: string
  after: string
}

/** Brings this device what changed in the cloud, or everything. */
export async function pull(pass: Pass, isForced: boolean) {
  const { device, ownerId, startedAt } = pass
  const held = await readDataSet(device)
  const isStale = !!held?.pulledAt && startedAt - held.pulledAt > TOO_LONG
  if (!isForced && held?.pulledAt && !isStale) {
    // Day by day: what breaks off after weeks away goes on where it was.
    for (let since = held.pulledAt, upTo = 0; upTo < startedAt; since = upTo) {
      upTo = Math.min(since + DAY, startedAt)
      await pullChanges(pass, since, upTo)
      await updateDataSet(device, ownerId, { pulledAt: upTo, loading: null })
    }
    return
  }

  const loading: Loading | null = isForced ? null : JSON.parse(held?.loading ?? 'null')
  const begun = loading && startedAt - loading.startedAt < TOO_LONG ? loading : undefined
  await pullEverything(pass, { begun, isStale })
  await updateDataSet(device, ownerId, { pulledAt: begun?.startedAt ?? startedAt, loading: null })
}

/**
 * All changes arrive in one write: nobody sees a sale without its lines. All tables are asked at once, since on the
 * road each answer takes a second.
 */
async function pullChanges(pass: Pass, since: number, upTo: number) {
  const isLast = upTo >= pass.startedAt
  const found = await Promise.all(
    [...tablesOf(pass)].map(async (table) => {
      const changed = query(
        recordsOf(pass, table),
        where('last_modified_at', '>', Timestamp.fromMillis(since - OVERLAP)),
        ...(isLast ? [] : [where('last_modified_at', '<=', Timestamp.fromMillis(upTo))]),
        orderBy('last_modified_at'),
        orderBy(documentId()),
      )
      const all: QueryDocumentSnapshot[] = []
      for await (const { documents } of pagesOf(pass, table, changed)) all.push(...documents)
      return { table, ...sort(all, pass.startedAt) }
    }),
  )
  const changes = found.filter(({ rows, deleted }) => rows.length || deleted.length)
  if (!changes.length) return
  await pass.device.database.receive(
    Object.fromEntries(changes.map(({ table, rows }) => [table, rows])),
    Object.fromEntries(changes.map(({ table, deleted }) => [table, deleted])),
  )
}

/** Page by page, so that memory stays flat however large the business is. */
async function pullEverything(pass: Pass, { begun, isStale }: { begun?: Loading; isStale: boolean }) {
  const { device, ownerId } = pass
  const startedAt = begun?.startedAt ?? pass.startedAt
  for (const table of tablesOf(pass, begun?.table)) {
    let after = table === begun?.table ? begun.after : ''
    const all = query(recordsOf(pass, table), orderBy(documentId()))
    for await (const { documents, isLast } of pagesOf(pass, table, all, after)) {
      const upTo = documents.at(-1)?.id ?? after
      const { rows, deleted } = sort(documents, pass.startedAt)
      if (isStale) {
        const known = new Set(documents.map(({ id }) => id))
        const stored = await storedIds(pass, table, after, isLast ? null : upTo)
        for (const id of stored) if (!known.has(id)) deleted.push(id)
      }
      await device.database.receive({ [table]: rows }, { [table]: deleted })
      after = upTo
      await updateDataSet(device, ownerId, { loading: JSON.stringify({ startedAt, table, after }) })
    }
  }
}

/** The tables from `first` on; the progress follows. */
function* tablesOf({ device: { tables } }: Pass, first = tables[0]) {
  const { setSyncProgress, setSyncStatusMessage } = useSyncStore.getState()
  for (const [index, table] of tables.entries()) {
    if (index < tables.indexOf(first!)) continue
    setSyncProgress((index / tables.length) * 0.8)
    setSyncStatusMessage(`Descargando ${SYNC_TABLE_LABELS[table] ?? table}...`)
    yield table
  }
}

const recordsOf = ({ device, ownerId }: Pass, table: string) =>
  query(collection(device.firestore, table), where('user_id', '==', ownerId))

async function* pagesOf(pass: Pass, table: string, records: Query, after = '') {
  const { pages } = pass.device
  let cursor: QueryDocumentSnapshot | string = after
  for (;;) {
    const size = pages.amount
    const page: Query = query(records, ...(cursor ? [startAfter(cursor)] : []), limit(size))
    const documents = await pages.measure(readPage(pass, table, page), ({ length }) => length)
    const isLast = documents.length < size
    yield { documents, isLast }
    if (isLast) return
    cursor = documents.at(-1)!
  }
}

async function readPage({ wait, device }: Pass, table: string, page: Query) {
  try {
    return (await wait(device.reachability.read(page))).docs
  } catch (error) {
    throw isOffline(error) ? offlineError(`Los datos de la tabla '${table}' se obtuvieron del`) : error
  }
}

function sort(documents: QueryDocumentSnapshot[], cloudTime: number) {
  const rows: CloudRow[] = []
  const deleted: string[] = []
  for (const document of documents) {
    const data = document.data()
    // What is merely marked stays, with its mark: others still name it, and its number is never given again.
    if (data.is_deleted === true && data.expire_at) deleted.push(document.id)
    else rows.push(toRow(document.id, data, cloudTime))
  }
  return { rows, deleted }
}

/** Records of this device between two ids that the cloud has had. What waits for sending stays out of it. */
async function storedIds({ device }: Pass, table: string, after: string, upTo: string | null) {
  const rows = await device.database.db.values<[string]>(sql`
    select id from ${sql.identifier(table)} where id > ${after} and (${upTo} is null or id <= ${upTo})
    and id not in (select id from outbox where tbl = ${table})`)
  return rows.map(([id]) => id)
}
