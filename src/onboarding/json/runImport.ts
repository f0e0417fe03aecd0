import { write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { gastos, movimientos } from '../../database/tables'
import { averageAnew } from '../../ledger/documents/averageCost'
import type { ImportSummary } from '../../lib/routes'
import { workplace } from '../../session/business/workplace'
import { DATA_RIGHTS, requireRights } from '../importRights'
import { findNew, findWithoutLines, importBills, importDocuments, readKept } from './importedDocuments'
import { importProducts, readImported, recogniseProducts } from './importedProducts'
import { readUntouched, saveStock } from './importedStock'
import { readImportData } from './importFile'

export interface ImportOptions {
  importProducts: boolean
  importDocuments: boolean
  importBills: boolean
}

/**
 * Brings the data of another app into the active store: all of it, or nothing. What came before is brought up to date,
 * never written twice.
 */
export async function runImport({ fileUri }: Pick<ImportSummary, 'fileUri'>, options: ImportOptions) {
  await requireRights(DATA_RIGHTS)
  const { ownerId, tiendaId } = workplace()
  const file = await readImportData(fileUri)
  await write('runImport', async (tx) => {
    const run = { ownerId, tiendaId, now: cloudNow() }
    const products = await readImported(tx)
    await recogniseProducts(tx, file.products, products)
    const known = new Set([...products.values()].flatMap(({ id, isDeleted }) => (isDeleted ? [] : id)))
    const untouched = await readUntouched(tx, [...known])
    const entries = options.importProducts ? file.products : []
    const stated = await importProducts(tx, run, entries, products, untouched)

    const sold = options.importDocuments ? file.documents : []
    const documents = [
      ...(await findNew(tx, movimientos, run, sold)),
      ...(await findWithoutLines(tx, run, sold)),
    ]
    const kept = await readKept(tx, run, products, documents, known)
    await importDocuments(tx, run, documents, products)
    await saveStock(tx, run, { stated, kept }, untouched)
    // Old sales lie before purchases of this shop.
    await averageAnew(tx, [...known])

    await importBills(tx, run, await findNew(tx, gastos, run, options.importBills ? file.bills : []))
  })
}
