import { write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { gastos, movimientos } from '../../database/tables'
import { averageAnew } from '../../ledger/documents/averageCost'
import { groupBy } from '../../lib/groupBy'
import type { ImportSummary } from '../../lib/routes'
import { workplace } from '../../session/business/workplace'
import { DATA_RIGHTS, requireRights } from '../importRights'
import { textOf } from './entries'
import { findIncomplete, findNew, importBills, importDocuments, readKept } from './importedDocuments'
import { importProducts, readImported, recogniseItems, updateServices } from './importedProducts'
import { readUntouched, saveStock } from './importedStock'
import { readImportData } from './importFile'

export interface ImportOptions {
  importProducts: boolean
  importDocuments: boolean
  importBills: boolean
}

/**
 * Brings the data of another app into the active store: all of it, or nothing. What came before is brought up to date,
 * never written twice. Gives the names of products that were left out, as the shop may have them and nothing tells which they
 * are.
 */
export async function runImport(
  { fileUri }: Pick<ImportSummary, 'fileUri'>,
  options: ImportOptions,
): Promise<string[]> {
  await requireRights(DATA_RIGHTS)
  const { ownerId, tiendaId } = workplace()
  const file = await readImportData(fileUri)
  return write('runImport', async (tx) => {
    const run = { ownerId, tiendaId, now: cloudNow() }
    const items = await readImported(tx)
    const { products, services } = items
    const unclear = await recogniseItems(tx, run, file.products, items)
    const known = new Set([...products.values()].flatMap(({ id, isDeleted }) => (isDeleted ? [] : id)))
    const untouched = await readUntouched(tx, run, [...known])
    const entries = options.importProducts ? file.products.filter((entry) => !unclear.has(entry)) : []
    const isOfService = groupBy(entries, ({ id }) => services.has(textOf(id) ?? ''))
    const stated = await importProducts(tx, run, isOfService.get(false) ?? [], products, untouched)
    await updateServices(tx, isOfService.get(true) ?? [], services)

    const sold = options.importDocuments ? file.documents : []
    const articles = new Map([...services, ...products])
    const documents = [
      ...(await findNew(tx, movimientos, run, sold)),
      ...(await findIncomplete(tx, run, sold, articles)),
    ]
    const kept = await readKept(tx, run, articles, documents, known)
    await importDocuments(tx, run, documents, articles)
    await saveStock(tx, run, { stated, kept }, untouched)
    // The average cost depends on the stock at each purchase, and imported sales may be older than purchases of this shop.
    await averageAnew(tx, [...known])

    await importBills(tx, run, await findNew(tx, gastos, run, options.importBills ? file.bills : []))
    return options.importProducts ? [...unclear].map(({ name }) => textOf(name) ?? '') : []
  })
}
