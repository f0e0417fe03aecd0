import {
  collection,
  documentId,
  limit,
  orderBy,
  type Query,
  type QueryDocumentSnapshot,
  query,
  startAfter,
  startAt,
  where,
} from 'firebase/firestore'
import type { CloudRow } from '../../../database'
import { isOffline, offlineError } from '../../firebase/reachability'
import { toRow } from '../cloudDocuments'
import type { Pass } from '../pass'

export interface Page {
  documents: QueryDocumentSnapshot[]
  isLast: boolean
}

/** The records of the business in one table. */
export const recordsOf = ({ device, ownerId }: Pass, table: string) =>
  query(collection(device.firestore, table), where('user_id', '==', ownerId))

export const byId = (pass: Pass, table: string) => query(recordsOf(pass, table), orderBy(documentId()))

/**
 * The document of a record, if the cloud has one. A query finds it: to read it by name is refused when it doesn't exist,
 * just as when it isn't allowed.
 */
export async function findDocument(
  pass: Pass,
  table: string,
  id: string,
): Promise<QueryDocumentSnapshot | undefined> {
  const next = query(byId(pass, table), startAt(id), limit(1))
  const { docs } = await pass.wait(pass.device.reachability.read(next))
  return docs.find((document) => document.id === id)
}

interface Start {
  /** The value, in the query's first order, after which the pages begin. */
  after?: string
  /** The size of the first page. By default it depends on the speed of the line. */
  first?: number
}

/** The result of a query, page by page. */
export async function* pagesOf(
  pass: Pass,
  table: string,
  records: Query,
  { after = '', first }: Start = {},
): AsyncGenerator<Page, undefined> {
  const { pages } = pass.device
  let cursor: QueryDocumentSnapshot | string = after
  for (let size = first ?? pages.amount; ; size = pages.amount) {
    const page: Query = query(records, ...(cursor ? [startAfter(cursor)] : []), limit(size))
    const documents = await pages.measure(readPage(pass, table, page), ({ length }) => length)
    const isLast = documents.length < size
    yield { documents, isLast }
    if (isLast) return undefined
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

/** Splits documents into rows to store and ids to delete. */
export function splitDeleted(documents: QueryDocumentSnapshot[], cloudTime: number) {
  const rows: CloudRow[] = []
  const deleted: string[] = []
  for (const document of documents) {
    const data = document.data()
    // Without an end, the mark alone is stored: other records still refer to this one, and its number stays taken.
    if (data.is_deleted === true && data.expire_at) deleted.push(document.id)
    else rows.push(toRow(document.id, data, cloudTime))
  }
  return { rows, deleted }
}
