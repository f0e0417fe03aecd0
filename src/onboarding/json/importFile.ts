import { readText } from '../../device/files'
import { Problem } from '../../lib/problems'
import type { ImportSummary } from '../../lib/routes'
import { barcodeOf, type Entry, entriesIn, withIds } from './entries'

export interface ImportData {
  products: Entry[]
  documents: Entry[]
  bills: Entry[]
}

/** The file that was read last. The summary and the import after it need the same data, and reading it takes long. */
let last: { fileUri: string; data: ImportData } | undefined

/** Counts what a file holds. The message of its error is for the user. */
export async function analyzeJsonFile(fileUri: string, fileName: string): Promise<ImportSummary> {
  forgetImportData()
  const { products, documents, bills } = await readImportData(fileUri)
  return {
    products: products.length,
    documents: documents.length,
    bills: bills.length,
    fileName,
    fileUri,
  }
}

export async function readImportData(fileUri: string): Promise<ImportData> {
  if (last?.fileUri !== fileUri) last = { fileUri, data: await parse(fileUri) }
  return last.data
}

export function forgetImportData() {
  last = undefined
}

async function parse(fileUri: string): Promise<ImportData> {
  try {
    const { metadata, data } = JSON.parse((await readText(fileUri)).replace(/^\uFEFF/, ''))
    if (!metadata || !data) throw new Error('The file has no metadata or no data')
    return {
      products: withIds(entriesIn(data.products), (product) => [barcodeOf(product) ?? product.name]),
      documents: withIds(entriesIn(data.documents), ({ type, date, totalCost, totalUnits }) => [
        type,
        date,
        totalCost,
        totalUnits,
      ]),
      bills: withIds(entriesIn(data.bills), ({ name, date, amount }) => [name, date, amount]),
    }
  } catch (error) {
    console.warn('[import] reading the file:', error)
    throw new Problem('No se pudo leer o analizar el archivo.')
  }
}
