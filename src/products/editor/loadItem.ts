import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import { db, type Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { queryEmpresa } from '../../database/records/businessRecords'
import { getStocks } from '../../database/stock/stock'
import {
  categorias,
  isLibreria,
  type Producto,
  productos,
  productoUbicaciones,
  type Servicio,
  servicios,
  type Ubicacion,
} from '../../database/tables'
import { isBibliasCategory } from '../../inventory/productFields'
import { locationTree } from '../../inventory/ubicaciones/locationTree'
import { queryUbicaciones } from '../../inventory/ubicaciones/ubicacionesService'
import { groupBy } from '../../lib/groupBy'
import { openBusiness, workplace } from '../../session/business/workplace'
import { readAttributes } from '../variants/readAttributes'
import type { VariantContext } from '../variants/variantValues'
import { describeProducto, describeServicio } from './describeItem'
import type { ItemForm } from './itemForm'

/** An item as it was when its form was opened. Only what this holds can be changed or taken away by a save. */
export interface LoadedItem {
  item: Producto | Servicio
  isService: boolean
  /** The store whose stock and shelves the form shows. */
  tiendaId: string
  form: ItemForm
  /** Of a variant. */
  parentProduct?: Producto
  /** What its variants go by, or it itself if it is one. */
  context: VariantContext
  /** Its variants, by their ids, each with the attribute keys that hold its values. */
  children: ReadonlyMap<string, { producto: Producto; valueKeys: readonly string[] }>
}

/** Reads a product, variant or service with all that its form shows. Nothing when it is gone. */
export async function loadItem(id: string, isService = false): Promise<LoadedItem | undefined> {
  // Whoever opens the form may not know which of the two it is.
  return isService
    ? ((await loadServicio(id)) ?? (await loadProducto(id)))
    : ((await loadProducto(id)) ?? (await loadServicio(id)))
}

async function loadServicio(id: string) {
  const item = await db
    .select()
    .from(servicios)
    .where(and(eq(servicios.id, id), alive(servicios)))
    .get()
  return item && describeServicio(item, await readStore())
}

async function loadProducto(id: string) {
  const item = await db
    .select()
    .from(productos)
    .where(and(eq(productos.id, id), alive(productos)))
    .get()
  if (!item) return undefined
  const store = await readStore()
  const family = await db
    .select()
    .from(productos)
    .where(
      and(item.parentId ? eq(productos.id, item.parentId) : eq(productos.parentId, id), alive(productos)),
    )
    .orderBy(asc(productos.createdAt))
  const ids = [id, ...family.map((member) => member.id)]
  const [empresa] = await queryEmpresa(db, openBusiness())
  return describeProducto(item, {
    ...store,
    family,
    tipoNegocio: empresa?.tipoNegocio,
    attributes: await readAttributes(db, ids),
    stock: await readStock(ids, store.tiendaId),
    shelves: await readShelves(id),
    isBible: isLibreria(empresa?.tipoNegocio) && (await isInBibles(item)),
  })
}

/**
 * The forms of products as they are inside a write, by their ids, for `takenOver`. They lack what a store has of them: its stock and
 * its shelves.
 */
export async function readForms(tx: Tx, ids: readonly string[]): Promise<Map<string, ItemForm>> {
  const asked = sql`(${selectIds(ids)})`
  const rows = await tx
    .select()
    .from(productos)
    .where(and(or(inArray(productos.id, asked), inArray(productos.parentId, asked)), alive(productos)))
    .orderBy(asc(productos.createdAt))
  const attributes = await readAttributes(
    tx,
    rows.map(({ id }) => id),
  )
  const [empresa] = await queryEmpresa(tx, openBusiness())
  const families = groupBy(rows, ({ parentId }) => parentId)
  const around = {
    tiendaId: '',
    places: locationTree<Ubicacion>([]),
    stock: new Map(),
    shelves: [],
    isBible: false,
  }
  return new Map(
    rows
      .filter(({ parentId }) => !parentId)
      .map((item) => {
        const family = families.get(item.id) ?? []
        const { form } = describeProducto(item, {
          ...around,
          family,
          attributes,
          tipoNegocio: empresa?.tipoNegocio,
        })
        return [item.id, form]
      }),
  )
}

async function readStore() {
  const { ownerId, tiendaId } = workplace()
  return { tiendaId, places: locationTree(await queryUbicaciones(ownerId, tiendaId)) }
}

/** Nothing when it can't be read: the form shows none then, and saves none. */
const readStock = (ids: string[], tiendaId: string) =>
  getStocks(ids, tiendaId).catch((error) => {
    console.error('[loadItem] stock:', error)
    return new Map<string, number>()
  })

const readShelves = async (productoId: string) => {
  const links = await db
    .select({ id: productoUbicaciones.ubicacionId })
    .from(productoUbicaciones)
    .where(and(eq(productoUbicaciones.productoId, productoId), alive(productoUbicaciones)))
    .orderBy(asc(productoUbicaciones.createdAt))
  return links.map(({ id }) => id)
}

async function isInBibles({ categoriaId }: Producto) {
  const categoria = await db.select().from(categorias).where(eq(categorias.id, categoriaId)).get()
  return isBibliasCategory(categoria?.nombre ?? '')
}
