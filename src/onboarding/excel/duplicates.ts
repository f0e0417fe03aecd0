import { groupBy } from '../../lib/groupBy'
import { barcodeOf } from '../barcodes'
import { findMeanings } from '../meaning/findMeanings'
import type { KnownItem } from '../meaning/knownItems'
import type { Naming } from '../meaning/naming'
import type { ImportRow } from './file/importRows'
import { joinKnown, partProducts } from './sameProduct'

/** A product or service of the shop that the file names. */
export interface DuplicateMatch {
  /** All that the file says of it. */
  row: ImportRow
  matchedProduct: KnownItem
  matchReason: 'barcode' | 'name'
  isVariantChild: boolean
  /** Services have no stock; parents of variants and kits only that of what they consist of. */
  hasOwnStock: boolean
  /** The stock in the store of the import when the file was compared. */
  currentStock: number
  /** The price of sale that the file gives it; nothing where it keeps its own. */
  newPrice?: number
}

const namingOf = (row: ImportRow): Naming => {
  const attribute = (key: string) =>
    row.attributes.find((field) => field.attributeKey === key)?.attributeValue
  return {
    nombre: row.nombre,
    codigoBarras: row.codigoBarras,
    precioPublico: row.precioPublico,
    marca: row.marca,
    autor: attribute('autor_editor'),
    editorial: attribute('editorial'),
    opciones: row.opciones,
  }
}

const withWarning = (row: ImportRow, warning: string): ImportRow => ({
  ...row,
  warnings: [...row.warnings, `Fila ${row.fila}: ${warning}`],
})

/** Prepares the question whether another product than that of `item` has the code of a row. Sizes may share one. */
function createCodeCheck(items: readonly KnownItem[]) {
  const byCode = groupBy(items, barcodeOf)
  const productIdOf = (item?: KnownItem) => item?.parentId ?? item?.id
  return (row: ImportRow, item?: KnownItem) => {
    const owners = row.codigoBarras ? byCode.get(barcodeOf(row)) : undefined
    return !!owners?.some((owner) => productIdOf(owner) !== productIdOf(item))
  }
}

/**
 * Parts the rows into those that mean articles of the shop, joined where several mean one, and those of new products.
 * Rows whose article can't be told for sure are left out: the warnings name them.
 */
export async function findDuplicates(
  rows: readonly ImportRow[],
  items: readonly KnownItem[],
  stock: ReadonlyMap<string, number>,
  onProgress?: (done: number) => void,
): Promise<{ duplicateMatches: DuplicateMatch[]; newRows: ImportRow[]; warnings: string[] }> {
  const named = rows.filter((row) => row.nombre)
  const meanings = await findMeanings(named.map(namingOf), items, onProgress)
  const parents = new Set(items.map(({ parentId }) => parentId))
  const isCodeTaken = createCodeCheck(items)
  const known: { row: ImportRow; item: KnownItem; by: string }[] = []
  const newRows: ImportRow[] = []
  const warnings: string[] = []
  for (const [index, row] of named.entries()) {
    const meaning = meanings[index]!
    if (meaning.kind === 'known') {
      const { item, by } = meaning
      // With this code, too, the scanner would ask each time which of both is meant.
      const isRefused = !barcodeOf(item) && isCodeTaken(row, item)
      const warning = 'Su código ya lo tiene otro producto, y no se tomó'
      known.push({ row: isRefused ? withWarning({ ...row, codigoBarras: '' }, warning) : row, item, by })
    } else if (meaning.kind === 'new') {
      const warning = 'Su código ya lo tiene otro producto. Al leerlo, la app pregunta cuál es'
      newRows.push(isCodeTaken(row) ? withWarning(row, warning) : row)
    } else if (meaning.kind === 'newVariant') {
      const { product, values } = meaning
      newRows.push({ ...row, variante: { base: product.nombre, values, parentId: product.id } })
    } else warnings.push(`Fila ${row.fila}: "${row.nombre}" no se importó: ${meaning.reason}`)
  }

  const byItem = groupBy(known, ({ item }) => item)
  const duplicateMatches = [...byItem].map(([item, matches]): DuplicateMatch => {
    const ofItem = matches.map(({ row }) => row)
    const isSure = matches.every(({ by }) => by === 'barcode') || partProducts(ofItem).length === 1
    return {
      row: joinKnown(ofItem, isSure),
      matchedProduct: item,
      matchReason: matches[0]!.by === 'barcode' ? 'barcode' : 'name',
      isVariantChild: !!item.parentId,
      hasOwnStock: !item.isService && !item.isKit && !parents.has(item.id),
      currentStock: stock.get(item.id) ?? 0,
    }
  })
  return { duplicateMatches, newRows, warnings }
}
