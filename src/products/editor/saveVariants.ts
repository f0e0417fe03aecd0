import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { newRecord } from '../../database/records/newRecord'
import {
  AttributeKey,
  kitItems,
  type Producto,
  productos,
  variantName,
  variantSummary,
} from '../../database/tables'
import { sharedColumns } from '../../inventory/sharedColumns'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { differences } from '../../lib/differences'
import { groupBy } from '../../lib/groupBy'
import { isSame } from '../../lib/isSame'
import { roundMoney } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { sumQuantities } from '../../lib/quantities'
import { isPictureInRecord } from '../../session/files/uploadFile'
import { followPrices } from '../saving/followPrices'
import { removeProducts } from '../saving/removeProducts'
import { type AttributeChange, saveAttributes } from '../saving/saveAttributes'
import { saveOptions } from '../saving/saveOptions'
import type { Photo } from '../saving/savePhoto'
import { takeOverShelves } from '../saving/saveShelves'
import { variantId } from '../variants/variantId'
import {
  hasVariants,
  type ItemForm,
  minimumOf,
  sharedCost,
  sharedPrice,
  takenOver,
  type VariantEntry,
} from './itemForm'
import type { LoadedItem } from './loadItem'
import type { Saving } from './saveItem'

/** The ids of the variants that the form had loaded and has no more. Those that others added meanwhile stay. */
export const removedVariants = (loaded: LoadedItem | undefined, { variants }: ItemForm): string[] =>
  [...(loaded?.children.keys() ?? [])].filter((id) => !variants.some((entry) => entry.id === id))

/** Saves the variants of a product, and gives the record of each. */
export async function saveVariants(saving: Saving, parent: Producto): Promise<Map<VariantEntry, Producto>> {
  const { tx, loaded, form } = saving
  const removed = removedVariants(loaded, form)
  await removeProducts(tx, removed)
  if (!hasVariants(form)) {
    await replaceInKits(tx, removed, parent)
    await takeOverShelves(tx, removed, parent)
  }
  const found = await tx
    .select()
    .from(productos)
    .where(
      and(inArray(productos.id, sql`(${selectIds([...(loaded?.children.keys() ?? [])])})`), alive(productos)),
    )
  const stored = new Map(found.map((row) => [row.id, row]))
  const entries = new Map(loaded?.form.variants.map((entry) => [entry.id, entry]))
  const before = loaded?.item as Producto

  const rows = new Map<VariantEntry, Producto>()
  for (const [index, entry] of form.variants.entries()) {
    const columns = columnsOf(parent, form, entry)
    const was = entry.id ? entries.get(entry.id) : undefined
    const photo = photoOf(saving, parent, entry, was)
    if (!was) {
      const id = await variantId(tx, parent.id, columns.attributesSummary)
      const precioCompraPromedio =
        entry.precioCompra ?? takenOver(form, entry.attributes).precioCompra ?? null
      const row = {
        ...newVariant(parent, saving, index),
        id,
        ...withTypedCost({ ...columns, precioCompraPromedio }, saving.now),
        ...photo,
      }
      await tx.insertOnce(productos, row)
      stored.set(id, row)
      rows.set(entry, row)
      continue
    }
    const typed = withTypedCost(differences(columnsOf(before, loaded!.form, was), columns), saving.now)
    const changes = { ...typed, ...photo }
    const row = stored.get(was.id!)
    if (row) rows.set(entry, Object.keys(changes).length ? { ...row, ...changes } : row)
    else if (!isSame(was, entry)) {
      throw new Problem(
        `La variante "${columns.attributesSummary}" se eliminó en otro dispositivo. Quítala de la lista para guardar.`,
      )
    }
  }
  await tx.upsert(
    productos,
    [...rows.values()].filter((row) => row !== stored.get(row.id)),
  )
  const isListChanged = !isSame(loaded?.form.options ?? [], form.options)
  await saveAttributes(
    tx,
    [...rows].flatMap(([entry, { id }]) => attributeChanges(saving, entry, id, isListChanged)),
  )
  if (isListChanged) await saveOptions(tx, parent.id, form.options)
  // Another phone may have added variants meanwhile: they go by the price of their product, too.
  if (loaded) {
    const after = { precioPublico: sharedPrice(form) ?? 0, precioCompraPromedio: sharedCost(form) ?? null }
    const known = [...loaded.children.keys(), ...[...rows.values()].map(({ id }) => id)]
    await followPrices(tx, [{ before, after }], () => known, saving.now)
  }
  return rows
}

/**
 * Puts a product into kits in place of its variants, once it has none any more. A kit that held several of them holds as many pieces
 * of the product.
 */
export async function replaceInKits(tx: Tx, variants: readonly string[], { id }: Producto): Promise<void> {
  if (!variants.length) return
  const items = await tx
    .select()
    .from(kitItems)
    .where(and(inArray(kitItems.productoId, sql`(${selectIds([id, ...variants])})`), alive(kitItems)))
    .orderBy(asc(kitItems.id))
  for (const [first, ...others] of groupBy(items, ({ kitId }) => kitId).values()) {
    // Two devices that edited a kit may have left a component twice: the smallest id stands, as everywhere.
    const components = groupBy([first!, ...others], ({ productoId }) => productoId)
    const cantidad = sumQuantities([...components.values()].map(([item]) => item!.cantidad))
    await tx
      .update(kitItems)
      .set({ productoId: id, varianteLibre: false, cantidad })
      .where(eq(kitItems.id, first!.id))
    const otherIds = others.map((item) => item.id)
    await tx.update(kitItems).set({ isDeleted: true }).where(inArray(kitItems.id, otherIds))
  }
}

/** What a variant has of its own, and what it takes over from its product. */
function columnsOf(product: Producto, form: ItemForm, entry: VariantEntry) {
  const attributesSummary = variantSummary(entry.attributes)
  return {
    nombre: variantName(form.nombre, attributesSummary),
    attributesSummary,
    codigoBarras: entry.codigoBarras.trim() || null,
    precioPublico: roundMoney(entry.precio ?? sharedPrice(form) ?? 0),
    precioCompraPromedio: entry.precioCompra ?? (sharedCost(form) || null),
    ...sharedColumns(product),
    marcaId: entry.marca ?? product.marcaId,
  }
}

/** The columns of a new variant. Each is a moment younger than the one before, as lists sort variants by their age. */
const newVariant = (parent: Producto, { userId, now }: Saving, index: number) => ({
  ...newRecord(userId, now + index),
  parentId: parent.id,
  descripcion: null,
  precioMayorista: null,
  imagenUrl: null,
  imagenLocalUri: null,
  legacy_id: null,
  ubicacionId: null,
  costoInicial: null,
  costoInicialEn: null,
  unidoEn: null,
  unidoCon: null,
  isKit: false,
})

/** A variant without a photo of its own has that of its parent, and follows when it changes. */
function photoOf(
  { form, photos }: Saving,
  parent: Producto,
  entry: VariantEntry,
  was: VariantEntry | undefined,
): Partial<Photo> {
  const own = photos.get(entry)
  if (own || entry.imagenUri) return own ?? {}
  if (was && !was.imagenUri && !photos.has(form)) return {}
  // A photo that is stored in the record itself is too large to be copied into each variant.
  if (isPictureInRecord(parent.imagenUrl)) return { imagenUrl: null, imagenLocalUri: null }
  return { imagenUrl: parent.imagenUrl, imagenLocalUri: parent.imagenLocalUri }
}

/**
 * Only an unlimited parent says so of its variants, and only when that changes: they may have settings of their own. The minimum
 * that was typed before a product got variants holds for each of them.
 */
function attributeChanges(
  { loaded, form }: Saving,
  entry: VariantEntry,
  productId: string,
  isListChanged: boolean,
): AttributeChange[] {
  const change = (attributeKey: string, value?: string) => ({ productId, attributeKey, value })
  const values = Object.entries(entry.attributes).map(([name, value]) => change(name, value))
  if (!entry.id) {
    const { settings } = takenOver(form, entry.attributes)
    return [...values, ...Object.entries(settings).map(([key, value]) => change(key, value))]
  }
  const isUnlimited = change(AttributeKey.stockIlimitado, String(form.isStockIlimitado))
  // Those under other keys, as grouping and older versions wrote them, give way to the names in the list.
  const others = loaded!.children.get(productId)!.valueKeys.filter((key) => !(key in entry.attributes))
  return [
    ...(isListChanged ? [...values, ...others.map((key) => change(key))] : []),
    ...(loaded!.form.isStockIlimitado !== form.isStockIlimitado ? [isUnlimited] : []),
    ...(entry.isProduct ? [change(AttributeKey.stockMinimo, minimumOf(form))] : []),
  ]
}
