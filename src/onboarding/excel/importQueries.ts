import { sql } from 'drizzle-orm'
import { db } from '../../database'
import { ownedBy } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { queryEmpresa } from '../../database/records/businessRecords'
import { isCount, isMove, signedQuantity } from '../../database/stock/stockLines'
import { stockOf } from '../../database/stock/stockRule'
import { categorias, type productos, type servicios, type tiposArticulo } from '../../database/tables'
import { isBibliasCategory } from '../../inventory/productFields'
import { allowedStores, useActiveStore } from '../../session/business/useActiveStore'
import { readKnownItems } from '../meaning/knownItems'
import { getSystemFields } from './file/columnMapping'

/** The names of an owner's categories, subcategories, products or services. */
export async function readNames(
  table: typeof categorias | typeof tiposArticulo | typeof productos | typeof servicios,
  ownerId: string,
) {
  // The columns that are read are the same in all of them.
  const named = table as typeof categorias
  const rows = await db.select({ nombre: named.nombre }).from(named).where(ownedBy(named, ownerId))
  return rows.map(({ nombre }) => nombre)
}

/** The fields that the columns of a file can fill in this business. */
export async function readSystemFields(ownerId: string) {
  const [empresa] = await queryEmpresa(db, ownerId)
  return getSystemFields(empresa?.tipoNegocio, (await readNames(categorias, ownerId)).some(isBibliasCategory))
}

/** All products and services of a business, as far as it takes to tell which of them a file means. */
export const readCatalogue = (ownerId: string) => readKnownItems(db, ownerId)

/** The stock of all products in a store. */
export async function readWholeStock(tiendaId: string): Promise<Map<string, number>> {
  const rows = await db.values<[string, string, number]>(stockOf({ tiendaId }))
  return new Map(rows.map(([productoId, , stock]) => [productoId, stock]))
}

/** Whether some of these products were ever in a store: bought, made, brought or counted. */
export async function wereThere(tiendaId: string, productoIds: readonly string[]): Promise<boolean> {
  const found = await db.values(sql`
    select 1 from (${selectIds(productoIds)}) asked
    cross join movimiento_productos l on l.producto_id = asked.value and l.is_deleted = 0
    cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0 and m.tienda_id = ${tiendaId}
    where ${isCount} and l.cantidad > 0 or ${isMove} and ${signedQuantity} > 0 limit 1`)
  return found.length > 0
}

/** The store that the import goes to: the active one, or the first, as long as none is active. */
export async function findStore(ownerId: string): Promise<string> {
  const { activeStoreId } = useActiveStore.getState()
  const stores = await allowedStores(ownerId)
  const tienda = stores.find(({ id }) => id === activeStoreId) ?? stores[0]
  if (!tienda) throw new Error('Crea una tienda antes de importar productos.')
  return tienda.id
}
