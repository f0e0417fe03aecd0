import { and, eq, inArray } from 'drizzle-orm'
import { type Tx, write } from '../database'
import { alive } from '../database/query/conditions'
import { freeId } from '../database/records/freeId'
import {
  AttributeKey,
  isReservedAttribute,
  type Producto,
  productAttributes,
  productos,
  variantName,
} from '../database/tables'
import { withTypedCost } from '../ledger/documents/averageCost'
import { deriveId } from '../lib/ids'
import { Problem } from '../lib/problems'
import { normalizeString } from '../lib/text'
import { requirePermission } from '../session/business/permissions'
import { sync } from '../session/sync/run/sync'
import {
  DEFAULT_OPTION,
  lowestPrice,
  optionsAttribute,
  optionValueAttribute,
  sharedAttributes,
  sharedBrand,
} from './variantAttributes'

export interface GroupingRequest {
  /** The owner of the business. */
  userId: string
  parentData: { nombre: string; attributeName: string }
  /** The products that become variants, and what tells each apart. */
  variantsData: { id: string; value: string }[]
}

/** The values that several variants would have, in the form in which names are compared. */
export function findRepeated(values: readonly string[]): ReadonlySet<string> {
  const plain = values.map(normalizeString)
  return new Set(plain.filter((value, index) => plain.indexOf(value) !== index))
}

/** What the new parent takes over: the first product describes it, the lowest prices are its own. */
function parentOf(variants: readonly Producto[]) {
  const first = variants[0]!
  const lowest = (column: 'precioPublico' | 'precioMayorista' | 'precioCompraPromedio') =>
    lowestPrice(variants.map((variant) => variant[column])) ?? first[column]
  return {
    descripcion: first.descripcion,
    categoriaId: first.categoriaId,
    tipoArticuloId: first.tipoArticuloId,
    marcaId: sharedBrand(variants.map(({ marcaId }) => marcaId)),
    proveedorId: first.proveedorId,
    imagenLocalUri: first.imagenLocalUri,
    imagenUrl: first.imagenUrl,
    precioPublico: lowest('precioPublico') ?? 0,
    precioMayorista: lowest('precioMayorista'),
    ...withTypedCost({ precioCompraPromedio: lowest('precioCompraPromedio') }),
    isKit: false,
  }
}

/** The attributes that are the same for all of the products, such as the author of books. */
async function readSharedAttributes(tx: Tx, products: readonly Producto[]) {
  const ids = products.map(({ id }) => id)
  const { productId, attributeKey, attributeValue, attributeCategory } = productAttributes
  const rows = await tx
    .select({ productId, attributeKey, attributeValue, attributeCategory })
    .from(productAttributes)
    .where(and(inArray(productId, ids), alive(productAttributes)))
  const described = rows.filter((row) => !isReservedAttribute(row.attributeKey))
  return sharedAttributes(ids.map((id) => described.filter((row) => row.productId === id)))
}

/** Variants go by the switch of their group for the minimum stock: where those of all say the same, only the group keeps it. */
async function shareMinimumSwitch(tx: Tx, group: { productId: string; userId: string }, ids: string[]) {
  const { attributeValue, productId } = productAttributes
  const attributeKey = AttributeKey.useStockMinimo
  const own = and(
    inArray(productId, ids),
    eq(productAttributes.attributeKey, attributeKey),
    alive(productAttributes),
  )
  const off = await tx.$count(productAttributes, and(own, eq(attributeValue, 'false')))
  if (off && off < ids.length) return
  await tx.update(productAttributes).set({ isDeleted: true }).where(own)
  if (off) await tx.insert(productAttributes).values({ ...group, attributeKey, attributeValue: 'false' })
}

/**
 * Makes simple products the variants of a new one and gives the new one. They keep their barcodes, prices and
 * stock. The messages of its errors are for the user.
 */
export async function groupProductsAsVariants(request: GroupingRequest): Promise<Producto> {
  const { userId, parentData, variantsData } = request
  if (!userId) throw new Problem('Faltan dependencias de base de datos o usuario.')
  if (variantsData.length < 2) {
    throw new Problem('Se requieren al menos 2 productos para crear un grupo de variantes.')
  }
  if (findRepeated(variantsData.map(({ value }) => value)).size) {
    throw new Problem('Cada variante necesita un valor distinto.')
  }
  await requirePermission('productos_editar')

  const nombre = parentData.nombre.trim()
  const optionName = parentData.attributeName.trim() || DEFAULT_OPTION
  const values = new Map(variantsData.map(({ id, value }) => [id, value.trim()]))

  const parent = await write('groupProductsAsVariants', async (tx) => {
    const ids = [...values.keys()]
    const found = await tx
      .select()
      .from(productos)
      .where(and(inArray(productos.id, ids), alive(productos)))
    if (found.length === 0) {
      throw new Problem('No se encontraron los productos seleccionados en la base de datos.')
    }
    const variants = found.sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id))
    // Two phones that both group the same products make one group.
    const parentId = await freeId(tx, productos, deriveId(userId, 'grupo', variants[0]!.id))
    await tx.insertOnce(productos, { ...parentOf(variants), id: parentId, nombre, userId })
    const created = await tx.select().from(productos).where(eq(productos.id, parentId)).get()
    const options = { name: optionName, values: variantsData.map(({ value }) => value.trim()) }
    const shared = await readSharedAttributes(tx, variants)
    for (const attribute of [optionsAttribute(options), ...shared]) {
      await tx.insert(productAttributes).values({ ...attribute, productId: parentId, userId })
    }
    await shareMinimumSwitch(
      tx,
      { productId: parentId, userId },
      variants.map(({ id }) => id),
    )
    for (const { id } of variants) {
      const value = values.get(id)!
      await tx
        .update(productos)
        .set({
          parentId,
          nombre: variantName(nombre, value),
          attributesSummary: value,
        })
        .where(eq(productos.id, id))
      await tx
        .insert(productAttributes)
        .values({ ...optionValueAttribute(optionName, value), productId: id, userId })
    }
    return created!
  })
  // What is not sent now goes with a later pass.
  sync(userId).catch(() => {})
  return parent
}
