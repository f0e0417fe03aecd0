import { chromium, type Page } from '@playwright/test'
import type { Cloud } from '../cloud/server'
import type { Row } from './compare'
import type {} from './page'

const PHONES = 3
const SAVES = 110
const DAY = 12 * 3_600_000
/** The highest number of reads allowed: a quarter of what it was when each synchronisation still asked for all tables. */
const AT_MOST = 4500

/** What Firestore would count in one shop on one day. */
export async function measureDay(browser: string, { port, documents }: Cloud): Promise<Row> {
  const running = await chromium.launch({ executablePath: browser })
  const pages: Page[] = []
  while (pages.length < PHONES) {
    const page = await (await running.newContext()).newPage()
    await page.goto(`http://localhost:${port}`)
    await page.evaluate(() => window.bench.openPhone())
    pages.push(page)
  }
  const before = documents.reads
  for (let save = 0; save < SAVES; save++) {
    documents.ahead += DAY / SAVES
    await pages[save % PHONES]!.evaluate(() => window.bench.sell())
    // All phones synchronise after each sale, also the one that has sold.
    await Promise.all(pages.map((page) => page.evaluate(() => window.bench.pass())))
  }
  const reads = documents.reads - before
  await running.close()
  return [`Reads of a day: ${PHONES} phones, ${SAVES} sales`, `${reads}`, '', '', `${AT_MOST}`]
}
