import type { Producto } from '../../database/tables'
import { withoutSeparators } from '../../inventory/variantDetection'
import { groupBy } from '../../lib/groupBy'
import { mapInSlices } from '../../lib/slices'
import { normalizeString } from '../../lib/text'
import { barcodeOf } from './file/barcodes'
import type { ImportRow } from './file/importRows'
import { joinRows, partProducts } from './sameProduct'

/** What it takes to recognise a product of the catalogue. */
export type KnownProduct = Pick<Producto, 'id' | 'nombre' | 'codigoBarras' | 'parentId' | 'isKit'>

/** A product of the catalogue that the file names. */
export interface DuplicateMatch {
  /** All that the file says of it. */
  row: ImportRow
  matchedProduct: KnownProduct
  matchReason: 'barcode' | 'name'
  isVariantChild: boolean
  /** Parents of variants and kits have only the stock of what they consist of. */
  hasOwnStock: boolean
  /** The stock in the store of the import when the file was compared. */
  currentStock: number
}

async function indexProducts(products: readonly KnownProduct[]) {
  const variantsOf = groupBy(products, (product) => product.parentId ?? undefined)
  variantsOf.delete(undefined)
  const hasOwnStock = (product: KnownProduct) => !product.isKit && !variantsOf.has(product.id)
  const barcodes = new Map<string, KnownProduct>()
  /** Where several share a barcode, their names tell them apart. */
  const namedBarcodes = new Map<string, KnownProduct>()
  /** Codes that several have: another name beside them is another product. */
  const shared = new Set<string>()
  const names = new Map<string, KnownProduct>()
  const looseNames = new Map<string, KnownProduct>()
  const enter = (index: Map<string, KnownProduct>, key: string, product: KnownProduct) => {
    // A parent may share its name with a product of its own right, which then is the one counted.
    if (key && (hasOwnStock(product) || !index.has(key))) index.set(key, product)
  }
  const withName = (barcode: string, nombre: string) => barcode && `${barcode} ${withoutSeparators(nombre)}`
  await mapInSlices(products, (product) => {
    const barcode = barcodeOf(product)
    const other = barcodes.get(barcode)
    const isOther = other && withoutSeparators(other.nombre) !== withoutSeparators(product.nombre)
    if (isOther && hasOwnStock(other) && hasOwnStock(product)) shared.add(barcode)
    enter(barcodes, barcode, product)
    enter(namedBarcodes, withName(barcode, product.nombre), product)
    enter(names, normalizeString(product.nombre), product)
    enter(looseNames, withoutSeparators(product.nombre), product)
  })
  /** The product with sizes that a row names. One with sizes and colours would have to be told both. */
  const findParent = (base: string) => {
    const product = looseNames.get(withoutSeparators(base))
    const variants = variantsOf.get(product?.id) ?? []
    const hasOneOption = variants.every(({ nombre }) => !nombre.includes(' / '))
    return variants.length && hasOneOption ? product : undefined
  }
  return {
    hasOwnStock,
    /** A row with a size, as a size of the product that the shop has, if it has that. */
    placeVariant: (row: ImportRow): ImportRow => {
      if (!row.variante) return row
      const { isAlone, ...variante } = row.variante
      const parent = findParent(variante.base)
      if (!parent) return isAlone ? { ...row, variante: undefined } : row
      const nombre = `${variante.base} ${variante.value}`
      return { ...row, nombre, variante: { ...variante, parentId: parent.id } }
    },
    findByBarcode: (row: ImportRow) => {
      const barcode = barcodeOf(row)
      const named = namedBarcodes.get(withName(barcode, row.nombre))
      return { named, product: named ?? (shared.has(barcode) ? undefined : barcodes.get(barcode)) }
    },
    findByName: ({ nombre, variante }: ImportRow) => {
      const found = names.get(normalizeString(nombre)) ?? looseNames.get(withoutSeparators(nombre))
      if (found || !variante) return found
      // A new size of a product with sizes isn't that product.
      const base = looseNames.get(withoutSeparators(variante.base))
      return base && hasOwnStock(base) ? base : undefined
    },
  }
}

/**
 * Parts the rows into those that name known products, by barcode, else by name, and those of new ones. The import calls
 * the variant it makes of "Funda Azul" "Funda - Azul": so that the same file finds it again, dashes make no difference.
 */
export async function findDuplicates(
  rows: readonly ImportRow[],
  products: readonly KnownProduct[],
  stock: ReadonlyMap<string, number>,
  onProgress?: (done: number) => void,
): Promise<{ duplicateMatches: DuplicateMatch[]; newRows: ImportRow[] }> {
  const { hasOwnStock, placeVariant, findByBarcode, findByName } = await indexProducts(products)
  const named = rows.filter((row) => row.nombre).map(placeVariant)
  const byCode = new Map(named.map((row) => [row, findByBarcode(row)]))
  /** The barcode that the file has for each known product. Sizes of a shirt may share its name, but not this. */
  const barcodes = new Map(named.map((row) => [byCode.get(row)!.product, barcodeOf(row)]))
  const prices = new Map(named.map((row) => [byCode.get(row)!.named, row.precioPublico]))
  /** What has its code, another name and another price than the product itself has in the file is no such product. */
  const isOwn = ({ precioPublico }: ImportRow, product: KnownProduct) =>
    !precioPublico || !prices.get(product) || prices.get(product) === precioPublico
  const match = (row: ImportRow) => {
    const { named, product: sameBarcode } = byCode.get(row)!
    if (sameBarcode && (named || isOwn(row, sameBarcode)))
      return { row, product: sameBarcode, matchReason: 'barcode' as const }
    const sameName = findByName(row)
    const barcode = barcodeOf(row)
    if (barcode && !barcodes.has(sameName)) barcodes.set(sameName, barcode)
    const isOther = barcode && barcodes.get(sameName) !== barcode
    return { row, product: isOther ? undefined : sameName, matchReason: 'name' as const }
  }
  const found = await mapInSlices(named, match, onProgress)
  const byProduct = groupBy(found, ({ product }) => product)
  const newRows = (byProduct.get(undefined) ?? []).map(({ row }) => row)
  byProduct.delete(undefined)
  const duplicateMatches = [...byProduct].map(([product, matches]): DuplicateMatch => {
    const matchedProduct = product!
    const ofProduct = matches.map(({ row }) => row)
    const isSure =
      matches.every(({ matchReason }) => matchReason === 'barcode') || partProducts(ofProduct).length === 1
    return {
      row: joinRows(ofProduct, isSure),
      matchedProduct,
      matchReason: matches[0]!.matchReason,
      isVariantChild: !!matchedProduct.parentId,
      hasOwnStock: hasOwnStock(matchedProduct),
      currentStock: stock.get(matchedProduct.id) ?? 0,
    }
  })
  return { duplicateMatches, newRows }
}
