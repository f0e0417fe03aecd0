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
 * The document of a record, if the cloud has one. Only a query tells: what isn't there the access rules refuse as they
 * refuse what may not be read.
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
  /** The value of the query's first order that an earlier reading ended with. */
  after?: string
  /** The size of the first page, where the line shouldn't decide. */
  first?: number
}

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

/** What the database must store, and what it must remove. */
export function sortOut(documents: QueryDocumentSnapshot[], cloudTime: number) {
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
