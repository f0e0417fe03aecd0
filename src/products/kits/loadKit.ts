import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import { db, type Reader } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import {
  AttributeKey,
  type KitItem,
  kitItems,
  type Producto,
  productos,
  variantOptions,
} from '../../database/tables'
import { sortVariants } from '../../inventory/sortVariants'
import { groupBy } from '../../lib/groupBy'
import { readAttributes } from '../variants/readAttributes'
import type { KitComponent, KitForm } from './kitForm'

/** A kit as it was when its form was opened. Only what this holds can be changed or taken away by a save. */
export interface LoadedKit {
  kit: Producto
  items: readonly KitItem[]
  form: KitForm
}

/** Nothing when it is gone. */
export async function loadKit(id: string): Promise<LoadedKit | undefined> {
  const kit = await db
    .select()
    .from(productos)
    .where(and(eq(productos.id, id), alive(productos)))
    .get()
  if (!kit) return undefined
  const items = await readItems(db, id)
  return {
    kit,
    items,
    form: {
      nombre: kit.nombre,
      categoriaId: kit.categoriaId,
      codigoBarras: kit.codigoBarras ?? '',
      precio: kit.precioPublico,
      imagenUri: kit.imagenUrl || kit.imagenLocalUri || null,
      components: await describeItems(db, items),
    },
  }
}

export const readItems = (reader: Reader, kitId: string) =>
  reader
    .select()
    .from(kitItems)
    .where(and(eq(kitItems.kitId, kitId), alive(kitItems)))
    .orderBy(asc(kitItems.createdAt), asc(kitItems.id))

/** The components for the form: a variant below its product. One that is stored twice counts once, as in sales. */
export async function describeItems(reader: Reader, items: readonly KitItem[]): Promise<KitComponent[]> {
  const ids = sql`(${selectIds(items.map(({ productoId }) => productoId))})`
  const found = await reader
    .select()
    .from(productos)
    .where(
      or(
        inArray(productos.id, ids),
        inArray(
          productos.id,
          reader.select({ id: productos.parentId }).from(productos).where(inArray(productos.id, ids)),
        ),
      ),
    )
  const byId = new Map(found.map((producto) => [producto.id, producto]))
  const variants = await readVariants(reader, [...byId.keys()])
  const isCounted = (item: KitItem) =>
    !items.some(({ id, productoId }) => productoId === item.productoId && id < item.id)
  return items.filter(isCounted).map(({ id, productoId, varianteLibre, cantidad }): KitComponent => {
    const named = byId.get(productoId)
    const producto = byId.get(named?.parentId ?? '') ?? named ?? { ...GONE, id: productoId }
    const variantsList = variants.get(producto.id) ?? []
    // It may have got its variants after it became a part of the kit.
    const isAny = varianteLibre || (variantsList.length > 0 && productoId === producto.id)
    return { id, producto, variantsList, selectedVariantId: isAny ? null : productoId, cantidad }
  })
}

/** A record that never reached this device. */
const GONE = { nombre: 'Producto eliminado', precioCompraPromedio: null, isDeleted: true }

/** The variants of products, by the id of each, in the order of its options. */
export async function readVariants(
  reader: Reader,
  parentIds: readonly string[],
): Promise<Map<string | null, Producto[]>> {
  const variants = await reader
    .select()
    .from(productos)
    .where(and(inArray(productos.parentId, sql`(${selectIds([...parentIds])})`), alive(productos)))
    .orderBy(asc(productos.createdAt), asc(productos.id))
  const attributes = await readAttributes(reader, parentIds)
  return new Map(
    [...groupBy(variants, ({ parentId }) => parentId)].map(([id, own]) => [
      id,
      sortVariants(own, variantOptions(attributes.get(id!)?.[AttributeKey.variantOptions])),
    ]),
  )
}
