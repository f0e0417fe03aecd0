import { and, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import {
  AttributeKey,
  type Producto,
  type ProductoUbicacion,
  productAttributes,
  productos,
  productoUbicaciones,
  variantName,
  variantOptions,
  variantSummary,
} from '../../database/tables'
import { sharedColumns } from '../../inventory/sharedColumns'
import { splitProduct } from '../../inventory/splitProduct'
import {
  DEFAULT_OPTION,
  lowestPrice,
  optionsAttribute,
  optionValueAttribute,
  sharedAttributes,
  sharedBrand,
} from '../../inventory/variantAttributes'
import type { VariantGroupSuggestion } from '../../inventory/variantDetection'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { groupBy } from '../../lib/groupBy'
import { deriveId, textInId } from '../../lib/ids'
import { takenOver } from '../../products/editor/itemForm'
import { readForms } from '../../products/editor/loadItem'
import { saveOptions } from '../../products/saving/saveOptions'
import { readAttributes } from '../../products/variants/readAttributes'
import { completeOptions, valuesInSummary } from '../../products/variants/variantValues'
import { isVariantValue } from '../meaning/statedOptions'
import { portionsOf } from '../portions'
import { fullName, type ImportRow, positive } from './file/importRows'
import type { Files } from './fileProducts'
import { quantityOf, type StockLine } from './stockLines'

type NewProduct = typeof productos.$inferInsert & { id: string }
type NewAttribute = typeof productAttributes.$inferInsert

/** The product that a row becomes a variant of. */
interface VariantOf {
  parent: NewProduct
  /** Its value of each option. */
  values: Record<string, string>
  /** Whether the shop has other variants of the product already. */
  isAdded?: boolean
}

/** Creates the products of the accepted groups, unless the shop has them already, and gives the variants among the rows. */
export async function createParents(
  tx: Tx,
  ownerId: string,
  suggestions: readonly VariantGroupSuggestion<ImportRow>[],
  files: Files,
): Promise<Map<ImportRow, VariantOf>> {
  const record = newRecord(ownerId)
  const variants = new Map<ImportRow, VariantOf>()
  const parents: NewProduct[] = []
  const attributes: NewAttribute[] = []
  for (const { parentId, commonBaseName, suggestedAttributeName, items } of suggestions) {
    const optionName = suggestedAttributeName.trim() || DEFAULT_OPTION
    const valuesOf = ({ row, variantValue }: (typeof items)[number]) =>
      row.variante?.values ?? { [optionName]: variantValue }
    const names = Object.keys(valuesOf(items[0]!))
    const known = parentId && (await readParent(tx, parentId))
    if (known) {
      const parent = known.hasVariants
        ? known.parent
        : await splitProduct(tx, ownerId, known.parent, valuesOfFirst(known.parent, names))
      for (const item of items) {
        variants.set(item.row, { parent, values: valuesOf(item), isAdded: true })
      }
      continue
    }
    const first = items[0]!.row
    const filing = files.filingOf(first)
    const parent = {
      ...record,
      id: deriveId(ownerId, 'grupo', files.newIdOf(first)),
      ...filing,
      categoriaId: filing.categoriaId ?? '',
      marcaId: sharedBrand(items.flatMap(({ row }) => files.filingOf(row).marcaId ?? [])),
      nombre: commonBaseName.trim(),
      descripcion: first.descripcion,
      precioPublico: lowestPrice(items.map(({ row }) => row.precioPublico)) ?? 0,
      isKit: false,
    }
    const options = names.map((name) => ({
      name,
      values: [...new Set(items.map((item) => valuesOf(item)[name]!))],
    }))
    parents.push(parent)
    const shared = sharedAttributes(items.map(({ row }) => row.attributes))
    for (const attribute of [optionsAttribute(...options), ...shared]) {
      attributes.push({ ...record, ...attributeOf(parent.id, attribute) })
    }
    for (const item of items) variants.set(item.row, { parent, values: valuesOf(item) })
  }
  for (const [portion] of portionsOf(parents)) await tx.insertOnce(productos, ...portion)
  for (const [portion] of portionsOf(attributes)) await tx.insertOnce(productAttributes, ...portion)
  return variants
}

/** What tells a product that was alone from its variants to come, by the names of these options. */
const valuesOfFirst = ({ attributesSummary }: Producto, names: readonly string[]) =>
  valuesInSummary(
    attributesSummary,
    names.map((name) => ({ name, values: [] })),
  )

/** An attribute of a new product. Its id follows from that of the product, which another phone may make, too. */
const attributeOf = <Attribute extends Pick<NewAttribute, 'attributeKey'>>(
  productId: string,
  attribute: Attribute,
) => ({ id: deriveId(productId, textInId(attribute.attributeKey)), productId, ...attribute })

/** A product that gets variants. Where it has become one itself since the list was compared, its parent gets them. */
async function readParent(tx: Tx, productId: string) {
  const read = (id: string) =>
    tx
      .select()
      .from(productos)
      .where(and(eq(productos.id, id), alive(productos)))
      .get()
  const product = await read(productId)
  const parent = product?.parentId ? await read(product.parentId) : product
  if (!parent) return undefined
  const variants = await tx.$count(productos, and(eq(productos.parentId, parent.id), alive(productos)))
  return { parent, hasVariants: variants > 0 }
}

/** Adds the values of new variants to the option lists of products that had others already. */
export async function completeParents(tx: Tx, variants: ReadonlyMap<ImportRow, VariantOf>) {
  const added = [...variants.values()].filter(({ isAdded }) => isAdded)
  const byParent = groupBy(added, ({ parent }) => parent.id)
  const attributes = await readAttributes(tx, [...byParent.keys()])
  for (const [id, own] of byParent) {
    // In the order of the file.
    const options = completeOptions(
      variantOptions(attributes.get(id)?.[AttributeKey.variantOptions]),
      own.map(({ values }) => values),
    )
    await saveOptions(tx, id, options)
  }
}

/** The size and colour of a row that is alone: they tell its product from others that a later list may have. */
const sizesOf = ({ opciones = [], variante, attributes }: ImportRow) =>
  variante || attributes.length
    ? {}
    : Object.fromEntries(opciones.filter(isVariantValue).map(({ name, value }) => [name, value]))

/** Creates the products of some rows. Gives the lines of the stock check for those that are in stock, and what they lack. */
export async function createProducts(
  tx: Tx,
  ownerId: string,
  rows: readonly ImportRow[],
  variants: ReadonlyMap<ImportRow, VariantOf>,
  files: Files,
): Promise<{ lines: StockLine[]; warnings: string[] }> {
  const record = newRecord(ownerId)
  const ofRows = rows.flatMap((row) => variants.get(row) ?? [])
  const added = ofRows.flatMap(({ parent, isAdded }) => (isAdded ? parent.id : []))
  const forms = await readForms(tx, [...new Set(added)])
  const created: NewProduct[] = []
  const attributes: NewAttribute[] = []
  const places: ProductoUbicacion[] = []
  const lines: StockLine[] = []
  const warnings: string[] = []
  for (const row of rows) {
    const variant = variants.get(row)
    const summary = variantSummary(variant?.values ?? sizesOf(row))
    const { categoriaId, tipoArticuloId, marcaId } = files.filingOf(row)
    const shared = variant && sharedColumns(variant.parent)
    const form = forms.get(variant?.parent.id ?? '')
    const taken = form && takenOver(form, variant!.values)
    const product = {
      ...record,
      ...shared,
      id: files.newIdOf(row),
      nombre: variant ? variantName(variant.parent.nombre, summary) : fullName(row),
      descripcion: row.descripcion,
      codigoBarras: row.codigoBarras,
      precioPublico: positive(row.precioPublico) ?? taken?.precio ?? variant?.parent.precioPublico ?? 0,
      ...withTypedCost({ precioCompraPromedio: positive(row.precioCompra) ?? taken?.precioCompra ?? null }),
      categoriaId: categoriaId ?? shared?.categoriaId ?? '',
      tipoArticuloId: tipoArticuloId ?? shared?.tipoArticuloId,
      marcaId: marcaId ?? shared?.marcaId,
      parentId: variant?.parent.id,
      attributesSummary: summary || undefined,
      isKit: false,
    }
    created.push(product)
    if (!product.precioPublico) {
      warnings.push(`Fila ${row.fila}: Sin precio de venta, la caja cobra $0.00`)
    }
    const options = Object.entries(variant?.values ?? {})
    const optionValues = options.map(([name, value]) => optionValueAttribute(name, value))
    const settings = Object.entries(taken?.settings ?? {}).flatMap(([attributeKey, attributeValue]) =>
      attributeValue ? { attributeKey, attributeValue } : [],
    )
    for (const attribute of [...optionValues, ...settings, ...row.attributes]) {
      attributes.push({ ...record, ...attributeOf(product.id, attribute) })
    }
    for (const ubicacionId of files.placesOf(row)) {
      const id = deriveId(product.id, ubicacionId)
      places.push({ ...record, id, productoId: product.id, ubicacionId })
    }
    const cantidad = files.hasCounts ? quantityOf(row) : undefined
    const precioUnitario = product.precioCompraPromedio ?? 0
    if (cantidad !== undefined && cantidad >= 0) {
      lines.push({ productoId: product.id, cantidad, precioUnitario, movidoEn: product.createdAt })
    }
  }
  await tx.insertOnce(productos, ...created)
  await tx.insertOnce(productAttributes, ...attributes)
  await tx.insertOnce(productoUbicaciones, ...places)
  return { lines, warnings }
}
