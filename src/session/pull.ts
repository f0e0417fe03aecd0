import { sql } from 'drizzle-orm'
import {
  collection,
  documentId,
  getDocsFromServer,
  limit,
  orderBy,
  type Query,
  type QueryDocumentSnapshot,
  query,
  startAfter,
  Timestamp,
  where,
} from 'firebase/firestore'
import type { CloudRow } from '../database'
import { SYNC_TABLE_LABELS, toRow } from './cloudDocuments'
import { readDataSet, updateDataSet } from './dataSetRow'
import type { Pass } from './pass'
import { isOffline, offlineError } from './reachability'
import { useSyncStore } from './useSyncStore'

const MINUTE = 60_000
/** Writes that were under way when the last pass began carry a slightly older time. */
const OVERLAP = 10 * MINUTE
/** The cloud forgets deletions after 30 days: who stayed away for longer would keep what all others have deleted. */
const TOO_LONG = 25 * 24 * 60 * MINUTE

const PAGE = { first: 1000, least: 250, most: 8000 }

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
    await pullChanges(pass, held.pulledAt)
    return updateDataSet(device, ownerId, { pulledAt: startedAt, loading: null })
  }

  const loading: Loading | null = isForced ? null : JSON.parse(held?.loading ?? 'null')
  const begun = loading && startedAt - loading.startedAt < TOO_LONG ? loading : undefined
  await pullEverything(pass, { begun, isStale })
  await updateDataSet(device, ownerId, { pulledAt: begun?.startedAt ?? startedAt, loading: null })
}

/** All changes arrive in one write: nobody sees a sale without its lines. */
async function pullChanges(pass: Pass, since: number) {
  const rows: Record<string, CloudRow[]> = {}
  const deleted: Record<string, string[]> = {}
  for (const table of tablesOf(pass)) {
    const changed = query(
      recordsOf(pass, table),
      where('last_modified_at', '>', Timestamp.fromMillis(since - OVERLAP)),
      orderBy('last_modified_at'),
      orderBy(documentId()),
    )
    for await (const { documents } of pagesOf(pass, table, changed)) {
      const found = sort(documents, pass.startedAt)
      if (found.rows.length) rows[table] = [...(rows[table] ?? []), ...found.rows]
      if (found.deleted.length) deleted[table] = [...(deleted[table] ?? []), ...found.deleted]
    }
  }
  if (Object.keys({ ...rows, ...deleted }).length) await pass.device.database.receive(rows, deleted)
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
        deleted.push(...stored.filter((id) => !known.has(id)))
      }
      await device.database.receive({ [table]: rows }, { [table]: deleted })
      after = upTo
      if (!isLast) {
        await updateDataSet(device, ownerId, { loading: JSON.stringify({ startedAt, table, after }) })
      }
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

/** The pages grow on a fast line and shrink on a slow one, where a page must still arrive before it counts as lost. */
async function* pagesOf(pass: Pass, table: string, records: Query, after = '') {
  let cursor: QueryDocumentSnapshot | string = after
  for (let size = PAGE.first; ; ) {
    const askedAt = Date.now()
    const page = query(records, ...(cursor ? [startAfter(cursor)] : []), limit(size))
    const documents = await readPage(pass, table, page)
    const isLast = documents.length < size
    yield { documents, isLast }
    if (isLast) return
    cursor = documents.at(-1)!
    const took = Date.now() - askedAt
    size = Math.min(Math.max(took < 2000 ? size * 2 : took > 8000 ? size / 2 : size, PAGE.least), PAGE.most)
  }
}

async function readPage({ ask }: Pass, table: string, page: Query) {
  try {
    return (await ask(getDocsFromServer(page))).docs
  } catch (error) {
    throw isOffline(error) ? offlineError(`Los datos de la tabla '${table}' se obtuvieron del`) : error
  }
}

function sort(documents: QueryDocumentSnapshot[], cloudTime: number) {
  const rows: CloudRow[] = []
  const deleted: string[] = []
  for (const document of documents) {
    const data = document.data()
    if (data.is_deleted === true) deleted.push(document.id)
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
