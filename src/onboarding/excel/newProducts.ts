import { and, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import {
  AttributeKey,
  type ProductAttribute,
  type Producto,
  type ProductoUbicacion,
  productAttributes,
  productos,
  productoUbicaciones,
  variantName,
  variantOptions,
} from '../../database/tables'
import {
  DEFAULT_OPTION,
  lowestPrice,
  optionsAttribute,
  optionValueAttribute,
} from '../../inventory/variantAttributes'
import type { VariantGroupSuggestion } from '../../inventory/variantDetection'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { saveOptions } from '../../products/saving/saveOptions'
import { readAttributes } from '../../products/variants/readAttributes'
import { type ImportRow, positive } from './file/importRows'
import type { Files } from './fileProducts'
import { quantityOf, type StockLine } from './stockLines'

type NewProduct = typeof productos.$inferInsert & { id: string }
type NewAttribute = typeof productAttributes.$inferInsert

/** What makes a row a variant. */
interface VariantOf {
  parent: NewProduct
  optionName: string
  value: string
  /** As all of its product. */
  isUnlimited?: boolean
}

/** Creates the parents of the accepted groups, those that exist apart, and tells the variants among the rows. */
export async function createParents(
  tx: Tx,
  ownerId: string,
  suggestions: readonly VariantGroupSuggestion<ImportRow>[],
  files: Files,
): Promise<Map<ImportRow, VariantOf>> {
  const variants = new Map<ImportRow, VariantOf>()
  const parents: NewProduct[] = []
  const attributes: NewAttribute[] = []
  for (const { parentId, commonBaseName, suggestedAttributeName, items } of suggestions) {
    const known = parentId && (await readParent(tx, parentId))
    if (known) {
      const { parent, options, isUnlimited } = known
      const optionName = options[0]?.name ?? suggestedAttributeName
      for (const { row, variantValue } of items) {
        variants.set(row, { parent, optionName, value: variantValue, isUnlimited })
      }
      continue
    }
    const first = items[0]!.row
    const filing = files.filingOf(first)
    const parent = {
      ...newRecord(ownerId),
      ...filing,
      categoriaId: filing.categoriaId ?? '',
      nombre: commonBaseName.trim(),
      descripcion: first.descripcion,
      precioPublico: lowestPrice(items.map(({ row }) => row.precioPublico)) ?? 0,
      isKit: false,
    }
    const optionName = suggestedAttributeName.trim() || DEFAULT_OPTION
    const values = [...new Set(items.map(({ variantValue }) => variantValue))]
    parents.push(parent)
    attributes.push({
      ...newRecord(ownerId),
      ...optionsAttribute({ name: optionName, values }),
      productId: parent.id,
    })
    for (const { row, variantValue } of items) variants.set(row, { parent, optionName, value: variantValue })
  }
  await tx.upsert(productos, parents as Producto[])
  await tx.upsert(productAttributes, attributes as ProductAttribute[])
  return variants
}

async function readParent(tx: Tx, id: string) {
  const isAlive = and(eq(productos.id, id), alive(productos))
  const parent = await tx.select().from(productos).where(isAlive).get()
  const attributes = (await readAttributes(tx, [id])).get(id)
  return (
    parent && {
      parent,
      options: variantOptions(attributes?.[AttributeKey.variantOptions]),
      isUnlimited: attributes?.[AttributeKey.stockIlimitado] === 'true',
    }
  )
}

/** Products that existed list the sizes that have joined them. */
export async function completeParents(tx: Tx, suggestions: readonly VariantGroupSuggestion<ImportRow>[]) {
  for (const { parentId } of suggestions) {
    const known = parentId && (await readParent(tx, parentId))
    if (known) await saveOptions(tx, parentId, known.options)
  }
}

/** Creates the products of some rows, and gives the lines of the stock check for those that there are any of. */
export async function createProducts(
  tx: Tx,
  ownerId: string,
  rows: readonly ImportRow[],
  variants: ReadonlyMap<ImportRow, VariantOf>,
  files: Files,
): Promise<StockLine[]> {
  const created: NewProduct[] = []
  const attributes: NewAttribute[] = []
  const places: ProductoUbicacion[] = []
  const lines: StockLine[] = []
  for (const row of rows) {
    const variant = variants.get(row)
    const { categoriaId, tipoArticuloId, marcaId } = files.filingOf(row)
    const product = {
      ...newRecord(ownerId),
      nombre: variant ? variantName(variant.parent.nombre, variant.value) : row.nombre,
      descripcion: row.descripcion,
      codigoBarras: row.codigoBarras,
      precioPublico: positive(row.precioPublico) ?? variant?.parent.precioPublico ?? 0,
      ...withTypedCost({ precioCompraPromedio: positive(row.precioCompra) ?? null }),
      categoriaId: categoriaId ?? variant?.parent.categoriaId ?? '',
      tipoArticuloId: tipoArticuloId ?? variant?.parent.tipoArticuloId,
      marcaId: marcaId ?? variant?.parent.marcaId,
      parentId: variant?.parent.id,
      attributesSummary: variant?.value,
      isKit: false,
    }
    created.push(product)
    const ofProduct = variant ? [optionValueAttribute(variant.optionName, variant.value)] : row.attributes
    for (const attribute of ofProduct) {
      attributes.push({ ...newRecord(ownerId), ...attribute, productId: product.id })
    }
    if (variant?.isUnlimited) {
      const unlimited = { attributeKey: AttributeKey.stockIlimitado, attributeValue: 'true' }
      attributes.push({ ...newRecord(ownerId), ...unlimited, productId: product.id })
    }
    for (const ubicacionId of files.placesOf(row)) {
      places.push({ ...newRecord(ownerId), productoId: product.id, ubicacionId })
    }
    const cantidad = positive(quantityOf(row))
    const precioUnitario = positive(row.precioCompra) ?? 0
    if (cantidad) lines.push({ productoId: product.id, cantidad, precioUnitario })
  }
  await tx.upsert(productos, created as Producto[])
  await tx.upsert(productAttributes, attributes as ProductAttribute[])
  await tx.upsert(productoUbicaciones, places)
  return lines
}
