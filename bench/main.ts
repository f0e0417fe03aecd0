import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import { startCloud } from '../cloud/server'
import { productFile, productRows } from '../e2e/productFile'
import { openNodeDriver } from '../src/database/file/nodeDriver'
import { fillCloud } from './cloud'
import { createImportFile } from './data'
import { measureDay } from './day'
import type {} from './page'
import { drawn, measureShop, subjects } from './shop'

/** Everything that can be measured by itself. */
export const names = [...Object.keys(subjects), ...drawn, 'import', 'sync', 'reads']

const WIDTHS = [44, 12, 12, 8, 10]

function print(...rows: string[][]) {
  for (const row of rows) {
    console.log(
      row.map((cell, index) => (index ? cell.padStart(WIDTHS[index]!) : cell.padEnd(WIDTHS[0]!))).join(''),
    )
  }
}

/**
 * Measures in the built page and under Node: everything, or only the subjects named. The folder is for the browser's
 * profile.
 */
export async function bench(browser: string, app: string, folder: string, names: string[]) {
  const isWanted = (name: string) => names.length === 0 || names.includes(name)
  writeFileSync(join(app, 'productos.xlsx'), productFile(productRows(20_000)).buffer)
  writeFileSync(join(app, 'datos.json'), JSON.stringify(createImportFile()))
  const cloud = await startCloud({ port: 0, app })
  // A private window would write ten times slower.
  const context = await chromium.launchPersistentContext(folder, {
    executablePath: browser,
    args: ['--enable-precise-memory-info', '--js-flags=--expose-gc'],
  })
  await context.exposeFunction('report', print)
  /** Each time a new page: what the last one left in memory doesn't count. */
  const measure = async (work: (page: Page) => Promise<void>) => {
    const page = await context.newPage()
    page.on('pageerror', (error) => console.error(error))
    await page.goto(`http://localhost:${cloud.port}`)
    await work(page)
    await page.close()
  }
  print(['In the browser', 'Quimbo', 'bare', 'ratio', 'at most'])
  await measure((page) => page.evaluate((wanted) => window.bench.shop(wanted), names))
  if (isWanted('import')) {
    await measure((page) => page.evaluate(() => window.bench.import('/productos.xlsx')))
    await measure((page) => page.evaluate(() => window.bench.importData('/datos.json')))
  }
  if (isWanted('sync')) {
    await measure(async (page) => {
      await fillCloud(cloud.url, await page.evaluate(() => window.bench.signUp()))
      return page.evaluate(() => window.bench.sync())
    })
  }
  if (isWanted('reads')) print(await measureDay(browser, cloud))
  await context.close()
  await cloud.close()

  print([], ['Under Node', 'Quimbo'])
  // There a bare statement takes next to nothing, and ratios say little.
  await measureShop(openNodeDriver(), subjects, names, (row) => print(row.slice(0, 2)))
}
