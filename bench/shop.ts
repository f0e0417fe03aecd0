import { database, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { rebuildAllStockCache } from '../src/database/stock/stockCache'
import { type Account, useAuthStore } from '../src/session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../src/session/business/useDatabaseSelectionStore'
import { attach } from './bareForm'
import { checks } from './checks'
import type { Measurement, Row } from './compare'
import { createShop } from './data'
import { daily } from './database'
import { documents } from './documents'
import { earnings } from './earnings'
import { metas } from './goals'
import { inventory } from './inventory'
import { plans } from './plans'
import { repairs } from './repairs'
import { reports } from './reports'
import { search } from './search'
import { till } from './till'

const OWNER = 'lupita'

/**
 * What is measured in one large shop, in the browser and under Node: a list of lines for each subject. Features add their
 * own here, and what is drawn in `page.tsx`.
 */
export const subjects: Record<string, Measurement[]> = {
  daily,
  documents,
  search,
  inventory,
  till,
  checks,
  plans,
  reports,
  earnings,
  goals: metas,
  repairs,
}

/** The subjects that draw pages, and are measured in the browser alone. `page.tsx` has their measurements. */
export const drawn = ['products', 'lists', 'counter'] as const

/** Fills the file and measures the subjects, or only those named. */
export async function measureShop(
  driver: Driver,
  from: Record<string, Measurement[]>,
  names: string[],
  report: (row: Row) => void,
) {
  const wanted = Object.keys(from).filter((name) => names.length === 0 || names.includes(name))
  if (wanted.length === 0) return
  useDatabaseSelectionStore.setState({ selectedOwnerId: OWNER })
  useAuthStore.setState({ user: { uid: OWNER, displayName: 'Guadalupe' } as Account })
  await attach(driver)
  await database.reset()
  await write('shop', async (tx) => {
    for (const [table, rows] of createShop(OWNER)) await tx.upsert(table, rows)
  })
  await rebuildAllStockCache(() => {})
  for (const measure of wanted.flatMap((name) => from[name]!)) {
    // The measurement before may have removed the triggers from the file.
    await attach(driver)
    // All changes so far count as sent: whenever a file is opened, the app reads the times of those that weren't.
    await driver.run('delete from outbox')
    report(await measure(driver))
  }
}
