import { database, db, write } from '../src/database'
import type { Driver } from '../src/database/driver'
import { schema } from '../src/database/schema'
import { tiendas } from '../src/database/tables'
import { useExcelImporter } from '../src/onboarding/excel/useExcelImporter'
import { type Account, useAuthStore } from '../src/session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../src/session/business/useDatabaseSelectionStore'
import { attach, detach, insertBare } from './bareForm'
import { compare, Heap, type Row } from './compare'
import type { TableRows } from './data'

const OWNER = 'lupita'
const importer = useExcelImporter.getState

/** The first thing a new shop does, against bringing in the rows that come of it. */
export async function measureImport(driver: Driver, address: string): Promise<Row[]> {
  useAuthStore.getState().setUser({ uid: OWNER } as Account)
  useDatabaseSelectionStore.getState().setSelectedOwnerId(OWNER)
  const heap = new Heap()
  let imported: TableRows[] = []
  const row = await compare('Import of 20,000 products', {
    form: {
      async prepare() {
        await attach(driver)
        await database.reset()
        await write('store', (tx) =>
          tx.insert(tiendas).values({ store__id: 'centro', nombre: 'Centro', userId: OWNER }),
        )
        importer().reset()
        await importer().handleFileUpload(address)
      },
      run: () => heap.during(acceptProposals),
    },
    bare: {
      async prepare() {
        imported = await Promise.all(
          schema.tables.map(async (table): Promise<TableRows> => [table, await db.select().from(table)]),
        )
        await database.reset()
        await detach(driver)
      },
      run: () => insertBare(driver, imported),
    },
    limit: 5,
    rounds: 3,
  })
  return [row, heap.toRow(600)]
}

async function acceptProposals() {
  await importer().confirmMapping()
  if (importer().phase === 'normalizing') await importer().confirmNormalization()
  if (importer().phase === 'duplicates') await importer().confirmDuplicates()
  if (importer().phase === 'variants_suggestion') await importer().confirmVariants()
  const { phase, errorMessage } = importer()
  if (phase !== 'complete') throw new Error(`The import ended in ${phase}: ${errorMessage}`)
}
