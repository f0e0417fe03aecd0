import { and, eq } from 'drizzle-orm'
import { type Tx, write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { alive } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { AttributeKey, type Producto, productos, servicios, variantSummary } from '../../database/tables'
import { generateAttributesSummary } from '../../inventory/productFields'
import { findOrCreatePlaces } from '../../inventory/ubicaciones/findOrCreatePlaces'
import { averageAnew, withTypedCost } from '../../ledger/documents/averageCost'
import { differences } from '../../lib/differences'
import { roundMoney } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../../session/business/permissions'
import { openBusiness, workplaceIn } from '../../session/business/workplace'
import { type AttributeChange, saveAttributes } from '../saving/saveAttributes'
import { saveShelves } from '../saving/saveShelves'
import { readVariantValues } from '../variants/variantValues'
import { checkForm } from './checkForm'
import { countItem, countVariants, readFreedStock } from './countStock'
import { hasVariants, type ItemForm, minimumOf } from './itemForm'
import type { LoadedItem } from './loadItem'
import { onParent } from './onParent'
import { saveVariants } from './saveVariants'
import { type SentPhotos, sendPhotos } from './sendPhotos'

export interface ItemSave {
  /** What the form began with; without it a new item is made. */
  loaded?: LoadedItem
  form: ItemForm
  isService: boolean
  /** Of a new item: where its form was opened, for its stock and its shelves. */
  openedInTiendaId?: string
}

/** What the steps of one save share. */
export interface Saving extends ItemSave {
  tx: Tx
  tiendaId: string
  userId: string
  now: number
  photos: SentPhotos
}

/**
 * Saves a product, variant or service: of a stored one only what was changed in the form, and all of it or nothing.
 * Gives its id; of a product that got variants that of its new parent.
 */
export async function saveProduct(save: ItemSave): Promise<string> {
  const { loaded, form, isService, openedInTiendaId } = save
  await requirePermission(loaded ? 'productos_editar' : 'productos_crear')
  checkForm(loaded?.form, form)
  const { tiendaId } = await workplaceIn(loaded?.tiendaId ?? openedInTiendaId)
  const photos = await sendPhotos(loaded, form)
  return write('saveProduct', async (tx) => {
    const saving: Saving = { ...save, tx, tiendaId, userId: openBusiness(), now: cloudNow(), photos }
    const shelves = await settleShelves(saving)
    if (!isService) return saveProducto(await onParent(saving), shelves)
    // A service has one location for all stores. It changes only if another one was chosen here.
    const isMoved = shelves.before[0] !== shelves.after[0]
    const { id } = await saveRecord(
      saving,
      servicios,
      isMoved ? { ubicacionId: shelves.after[0] ?? null } : {},
    )
    return id
  })
}

async function saveProducto(saving: Saving, shelves: Awaited<ReturnType<typeof settleShelves>>) {
  const { tx, loaded, form, now } = saving
  const item = (await saveRecord(saving, productos)) as Producto
  await saveShelves(tx, item.id, shelves)
  await saveAttributes(tx, attributeChanges(item.id, loaded && attributesOf(loaded.form), attributesOf(form)))
  const freed = await readFreedStock(saving)
  const variants = await saveVariants(saving, item)
  await countItem(saving, item, freed)
  await countVariants(saving, item, variants)
  if (loaded) {
    // A cost that was emptied is worked out from the purchases again, as other devices do when the change reaches them.
    const isTyped = ({ costoInicialEn }: Producto) => costoInicialEn === now
    const isCountedAnew = loaded.form.isStockIlimitado !== form.isStockIlimitado
    const changed = [item, ...variants.values()].filter((product) => isCountedAnew || isTyped(product))
    await averageAnew(
      tx,
      changed.map(({ id }) => id),
    )
  }
  return item.id
}

/** The locations that the form had and has. Those that were only typed are looked for, or made. */
async function settleShelves({ tx, loaded, form, tiendaId, userId }: Saving) {
  const typed = form.productLocations.filter(({ id, path }) => !id && path.trim())
  const found = typed.length
    ? await findOrCreatePlaces(
        tx,
        { ownerId: userId, tiendaId },
        typed.map(({ path }) => path),
      )
    : undefined
  const idsOf = (rows: ItemForm['productLocations'] = []) =>
    rows.flatMap(({ id, path }) => id ?? found?.get(path) ?? [])
  return { before: idsOf(loaded?.form.productLocations), after: idsOf(form.productLocations) }
}

/** Makes or changes the record itself, and gives it. */
async function saveRecord(
  { loaded, form, photos, tx, userId, now }: Saving,
  table: typeof productos | typeof servicios,
  more: { ubicacionId?: string | null } = {},
) {
  const columns = columnsOf(form, loaded)
  const news = { ...photos.get(form), ...more }
  if (!loaded) {
    const [created] = await tx
      .insert(table)
      .values({ ...newRecord(userId, now), ...withTypedCost(columns, now), ...news })
      .returning()
    return created!
  }
  const changes = { ...withTypedCost(differences(columnsOf(loaded.form, loaded), columns), now), ...news }
  const isStored = and(eq(table.id, loaded.item.id), alive(table))
  const [stored] = Object.keys(changes).length
    ? await tx.update(table).set(changes).where(isStored).returning()
    : await tx.select().from(table).where(isStored)
  if (!stored)
    throw new Problem('Este artículo ya no existe: es posible que se haya eliminado en otro dispositivo.')
  return stored
}

const columnsOf = (form: ItemForm, loaded: LoadedItem | undefined) => ({
  nombre: form.nombre.trim(),
  descripcion: form.descripcion.trim(),
  codigoBarras: hasVariants(form) ? null : form.codigoBarras.trim() || null,
  precioPublico: roundMoney(form.precio ?? 0),
  precioCompraPromedio: form.precioCompra ?? 0,
  categoriaId: form.selectedCategoria ?? '',
  tipoArticuloId: form.selectedTipoArticulo,
  marcaId: form.selectedMarca,
  proveedorId: form.selectedProveedor,
  attributesSummary: summaryOf(form, loaded) || null,
})

function summaryOf({ attributes }: ItemForm, loaded: LoadedItem | undefined) {
  if (loaded?.parentProduct) return variantSummary(readVariantValues(attributes, loaded.context).values)
  // Its value is "true", which would say nothing in a summary.
  const { es_contenido_religioso: _, ...described } = attributes
  return generateAttributesSummary(described)
}

/** All attributes that the form of an item stands for. */
const attributesOf = (form: ItemForm): Record<string, string | undefined> => ({
  ...form.attributes,
  [AttributeKey.stockMinimo]: minimumOf(form),
  [AttributeKey.stockIlimitado]: String(form.isStockIlimitado),
  [AttributeKey.useStockMinimo]: String(form.useStockMinimo),
})

const attributeChanges = (
  productId: string,
  before: Record<string, string | undefined> = {},
  after: Record<string, string | undefined>,
): AttributeChange[] =>
  Object.keys({ ...before, ...after })
    .filter((key) => before[key] !== after[key])
    .map((attributeKey) => ({ productId, attributeKey, value: after[attributeKey] }))
