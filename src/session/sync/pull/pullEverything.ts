import { sql } from 'drizzle-orm'
import { getCountFromServer } from 'firebase/firestore'
import { updateDataSet } from '../dataSet/dataSetRow'
import type { Pass } from '../pass'
import { byId, type Page, pagesOf, recordsOf, splitDeleted } from './pages'
import { showProgress } from './progress'

/** The place from which an interrupted download goes on. */
export interface Loading {
  startedAt: number
  table: string
  after: string
}

interface Options {
  begun?: Loading
  isStale?: boolean
}

/** Small, since the first pages of all tables are read at once. */
const FIRST_PAGE = 25

/** Downloads all records, page by page: a business may be larger than the phone's memory. */
export async function pullEverything(pass: Pass, { begun, isStale = false }: Options) {
  const { device, ownerId } = pass
  const startedAt = begun?.startedAt ?? pass.startedAt
  const tables = device.tables.slice(begun && device.tables.indexOf(begun.table))
  // All tables are asked at once: in a new business most are empty, and on a slow line each answer takes a second.
  const firstPages = await Promise.all(
    tables.map(async (table) => {
      const after = table === begun?.table ? begun.after : ''
      const first = Math.min(FIRST_PAGE, device.pages.amount)
      const pages = pagesOf(pass, table, byId(pass, table), { after, first })
      return { table, after, page: (await pages.next()).value! }
    }),
  )
  const sizes = await Promise.all(
    firstPages.map(({ table, page }) => (page.isLast ? page.documents.length : countRecords(pass, table))),
  )
  const all = sizes.reduce((sum, size) => sum + size, 0)
  let done = 0
  for (const { table, after, page } of firstPages) {
    let last = after
    const keep = async (page: Page) => {
      showProgress(table, Math.min(1, done / (all || 1)))
      last = await storePage(pass, table, last, page, isStale)
      done += page.documents.length
      await updateDataSet(device, ownerId, { loading: JSON.stringify({ startedAt, table, after: last }) })
    }
    await keep(page)
    if (page.isLast) continue
    for await (const next of pagesOf(pass, table, byId(pass, table), { after: last })) await keep(next)
  }
}

/** The number of records in a table, for the progress alone: 0 if it can't be read. */
const countRecords = (pass: Pass, table: string) =>
  pass.wait(getCountFromServer(recordsOf(pass, table))).then(
    (answer) => answer.data().count,
    () => 0,
  )

/**
 * Stores a page, and gives its last id. With `isStale` it also deletes the records between `after` and that id that the
 * cloud lacks: the device was away for so long that the cloud has forgotten their deletion.
 */
export async function storePage(
  pass: Pass,
  table: string,
  after: string,
  { documents, isLast }: Page,
  isStale = false,
) {
  const upTo = documents.at(-1)?.id ?? after
  const { rows, deleted } = splitDeleted(documents, pass.startedAt)
  if (isStale) {
    const known = new Set(documents.map(({ id }) => id))
    const stored = await storedIds(pass, table, after, isLast ? null : upTo)
    for (const id of stored) if (!known.has(id)) deleted.push(id)
  }
  await pass.device.database.receive({ [table]: rows }, { [table]: deleted })
  return upTo
}

/** The records of this device between two ids. */
async function storedIds({ device }: Pass, table: string, after: string, upTo: string | null) {
  const rows = await device.database.db.values<[string]>(sql`
    select id from ${sql.identifier(table)} where id > ${after} and (${upTo} is null or id <= ${upTo})`)
  return rows.map(([id]) => id)
}
