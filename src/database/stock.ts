import { and, eq, notExists, type SQL } from 'drizzle-orm'
import { db, write } from '.'
import { saveStock } from './stockCache'
import { stockQueue } from './stockQueue'
import { listed, stockOf, stockOfLines } from './stockRule'
import { movimientos, type Producto, productos, stockPorTienda } from './tables'

const only = async (stock: SQL) => {
  const [row] = await db.values<[productoId: string, tiendaId: string, stock: number]>(stock)
  return row?.[2] ?? 0
}

/** The stock of a product in a store, computed from the documents. */
export const calculateDynamicStock = (productoId: string, tiendaId: string): Promise<number> =>
  only(stockOf({ productos: listed([productoId]), tiendaId }))

/** How many whole kits the components in the store allow. */
export const calculateKitStock = (kit: Pick<Producto, 'id'>, tiendaId: string): Promise<number> =>
  calculateDynamicStock(kit.id, tiendaId)

/** What a stock check that was saved before should have found: the stock just before it. */
export async function calculateStockBeforeMovimiento(
  productoId: string,
  tiendaId: string,
  movimientoId: string,
): Promise<number> {
  const producto = await db.select().from(productos).where(eq(productos.id, productoId)).get()
  if (producto?.isKit) return calculateKitStock(producto, tiendaId)
  const movimiento = await db.select().from(movimientos).where(eq(movimientos.id, movimientoId)).get()
  // A check can name a product that became the parent of variants later: it was counted by itself.
  return only(
    stockOfLines({
      productos: listed([productoId]),
      tiendaId,
      until: movimiento?.fecha || Date.now(),
      without: movimientoId,
    }),
  )
}

/** The cached stock of a product in a store. */
export const cachedStock = (productoId: string, tiendaId: string) =>
  and(eq(stockPorTienda.productoId, productoId), eq(stockPorTienda.tiendaId, tiendaId))

/** The stock of a product in a store, from the cache when that is up to date. */
export async function getStock(productoId: string, tiendaId: string): Promise<number> {
  // A document saved a moment ago may still wait there.
  const isCurrent = notExists(db.select().from(stockQueue))
  const cached = await db
    .select({ stock: stockPorTienda.stockActual })
    .from(stockPorTienda)
    .where(and(cachedStock(productoId, tiendaId), isCurrent))
    .get()
  if (cached) return cached.stock
  const stock = await calculateDynamicStock(productoId, tiendaId)
  write('getStock', (tx) => saveStock(tx, { productos: listed([productoId]), tiendaId })).catch((error) => {
    console.error('[stock] caching', productoId, tiendaId, error)
  })
  return stock
}
