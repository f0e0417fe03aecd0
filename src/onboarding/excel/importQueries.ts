import { db } from '../../database'
import { ownedBy } from '../../database/query/conditions'
import { queryEmpresa } from '../../database/records/businessRecords'
import { stockOf } from '../../database/stock/stockRule'
import { categorias, productos, type tiposArticulo } from '../../database/tables'
import { isBibliasCategory } from '../../inventory/productFields'
import { allowedStores, useActiveStore } from '../../session/business/useActiveStore'
import type { KnownProduct } from './duplicates'
import { getSystemFields } from './file/columnMapping'

/** The names of an owner's categories or subcategories. */
export async function readNames(table: typeof categorias | typeof tiposArticulo, ownerId: string) {
  // Both have the same columns.
  const named = table as typeof categorias
  const rows = await db.select({ nombre: named.nombre }).from(named).where(ownedBy(named, ownerId))
  return rows.map(({ nombre }) => nombre)
}

/** What the products of this business can have. */
export async function readSystemFields(ownerId: string) {
  const [empresa] = await queryEmpresa(db, ownerId)
  return getSystemFields(empresa?.tipoNegocio, (await readNames(categorias, ownerId)).some(isBibliasCategory))
}

/** All products, with as much of them as it takes to recognise them. */
export const readCatalogue = (ownerId: string): PromiseLike<KnownProduct[]> => {
  const { id, nombre, codigoBarras, parentId, isKit } = productos
  return db
    .select({ id, nombre, codigoBarras, parentId, isKit })
    .from(productos)
    .where(ownedBy(productos, ownerId))
}

/** The stock of all products in a store. */
export async function readStock(tiendaId: string): Promise<Map<string, number>> {
  const rows = await db.values<[string, string, number]>(stockOf({ tiendaId }))
  return new Map(rows.map(([productoId, , stock]) => [productoId, stock]))
}

/** The store that people work in; in a new business its only one. */
export async function findStore(ownerId: string): Promise<string> {
  const { activeStoreId } = useActiveStore.getState()
  const stores = await allowedStores(ownerId)
  const tienda = stores.find(({ id }) => id === activeStoreId) ?? stores[0]
  if (!tienda) throw new Error('Crea una tienda antes de importar productos.')
  return tienda.id
}
