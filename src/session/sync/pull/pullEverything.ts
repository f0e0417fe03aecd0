import { sql } from 'drizzle-orm'
import { getCountFromServer } from 'firebase/firestore'
import { updateDataSet } from '../dataSet/dataSetRow'
import type { Pass } from '../pass'
import { byId, type Page, pagesOf, recordsOf, sortOut } from './pages'
import { showProgress } from './progress'

/** Where an interrupted download goes on. */
export interface Loading {
  startedAt: number
  table: string
  after: string
}

interface Options {
  begun?: Loading
  isStale?: boolean
}

/** Few enough that all tables together come soon on a slow line. */
const FIRST_PAGE = 25

/** Page by page, so that memory stays flat however large the business is. */
export async function pullEverything(pass: Pass, { begun, isStale = false }: Options) {
  const { device, ownerId } = pass
  const startedAt = begun?.startedAt ?? pass.startedAt
  const tables = device.tables.slice(begun && device.tables.indexOf(begun.table))
  // All are asked at once: a new business has nothing to download, and on the road each answer takes a second.
  const firstPages = await Promise.all(
    tables.map(async (table) => {
      const after = table === begun?.table ? begun.after : ''
      const pages = pagesOf(pass, table, byId(pass, table), { after, first: FIRST_PAGE })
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

/** How many a table has. Only the progress needs it, so it may fail. */
const countRecords = (pass: Pass, table: string) =>
  pass.wait(getCountFromServer(recordsOf(pass, table))).then(
    (answer) => answer.data().count,
    () => 0,
  )

/**
 * Gives the last id that is stored now. After a long time records of this device that the cloud lacks are deleted ones:
 * then they go.
 */
export async function storePage(
  pass: Pass,
  table: string,
  after: string,
  { documents, isLast }: Page,
  isStale = false,
) {
  const upTo = documents.at(-1)?.id ?? after
  const { rows, deleted } = sortOut(documents, pass.startedAt)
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
