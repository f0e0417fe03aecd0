import { database, db, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { schema } from '../src/database/schema'
import { tiendas } from '../src/database/tables'
import { useExcelImporter } from '../src/onboarding/excel/useExcelImporter'
import { analyzeJsonFile } from '../src/onboarding/json/importFile'
import { runImport } from '../src/onboarding/json/runImport'
import { useActiveStore } from '../src/session/business/useActiveStore'
import { type Account, useAuthStore } from '../src/session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../src/session/business/useDatabaseSelectionStore'
import { attach, detach, insertBare } from './bareForm'
import { compare, Heap, Pauses, type Row } from './compare'
import type { TableRows } from './data'

const OWNER = 'lupita'
const importer = useExcelImporter.getState

interface Import {
  /** Reads the file, which isn't measured. */
  read: () => Promise<unknown>
  run: () => Promise<unknown>
  /** Of the JavaScript heap, in MB. */
  memory: number
}

/** Compares an import, the first thing a new shop does, with only writing the rows that result from it. */
async function measure(driver: Driver, name: string, { read, run, memory }: Import): Promise<Row[]> {
  useAuthStore.getState().setUser({ uid: OWNER } as Account)
  useDatabaseSelectionStore.getState().setSelectedOwnerId(OWNER)
  const heap = new Heap()
  const pauses = new Pauses()
  let imported: TableRows[] = []
  const row = await compare(name, {
    form: {
      async prepare() {
        await attach(driver)
        await database.reset()
        await write('store', (tx) =>
          tx.insert(tiendas).values({ store__id: 'centro', nombre: 'Centro', userId: OWNER }),
        )
        await useActiveStore.getState().loadActiveStore(OWNER)
        await read()
      },
      run: () => heap.during(() => pauses.during(run)),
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
  return [row, heap.toRow(memory), pauses.toRow(200)]
}

export const measureImport = (driver: Driver, address: string) =>
  measure(driver, 'Import of 20,000 products', {
    async read() {
      importer().reset()
      await importer().handleFileUpload(address)
    },
    run: acceptProposals,
    memory: 600,
  })

export const measureDataImport = (driver: Driver, fileUri: string) =>
  measure(driver, 'Import of another app: 200,000 lines', {
    read: () => analyzeJsonFile(fileUri, 'datos.json'),
    run: () => runImport({ fileUri }, { importProducts: true, importDocuments: true, importBills: true }),
    memory: 900,
  })

async function acceptProposals() {
  await importer().confirmMapping()
  if (importer().phase === 'normalizing') await importer().confirmNormalization()
  if (importer().phase === 'duplicates') await importer().confirmDuplicates()
  if (importer().phase === 'variants_suggestion') await importer().confirmVariants()
  const { phase, errorMessage } = importer()
  if (phase !== 'complete') throw new Error(`The import ended in ${phase}: ${errorMessage}`)
}
