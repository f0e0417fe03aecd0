import { sql } from 'drizzle-orm'
import { type Tx, write } from '../'
import { alive } from '../query/conditions'
import { productos, tiendas } from '../tables'
import { stockQueue } from './stockQueue'
import { type StockScope, stockOf } from './stockRule'

/** Computes the stock of the products and saves it in the cache: one row for each product and store. */
export async function saveStock(tx: Tx, scope: StockScope): Promise<void> {
  const now = Date.now()
  await tx.run(sql`
    insert into stock_por_tienda
      (id, producto_id, tienda_id, stock_actual, created_at, last_modified_at, user_id, is_deleted)
    select ifnull(c.id, s.producto_id || '-' || s.tienda_id), s.producto_id, s.tienda_id, s.stock, ${now}, ${now}, '', 0
    from (${stockOf(scope)}) s join productos p on p.id = s.producto_id
    left join stock_por_tienda c on c.tienda_id = s.tienda_id and c.producto_id = s.producto_id
    where c.stock_actual is not s.stock
    on conflict (id) do update set stock_actual = excluded.stock_actual, last_modified_at = excluded.last_modified_at`)
}

/**
 * Computes the stock of the whole catalogue in every store, as the last fifth of the first synchronisation. A failure
 * is only logged: the queue still holds what came from the cloud.
 */
export async function rebuildAllStockCache(
  report: (progress: number, message: string) => void,
): Promise<void> {
  try {
    await write('rebuildAllStockCache', async (tx) => {
      const stores = await tx.select({ id: tiendas.id }).from(tiendas).where(alive(tiendas))
      const products = await tx.$count(productos, alive(productos))
      const all = products * stores.length
      if (all === 0) return report(1, 'Inventario al día.')
      for (const [index, { id }] of stores.entries()) {
        await saveStock(tx, { tiendaId: id })
        const done = products * (index + 1)
        report(0.8 + (0.2 * done) / all, `Reconstruyendo inventario (${done}/${all})...`)
      }
      await tx.delete(stockQueue)
    })
  } catch (error) {
    console.error('[stock] rebuilding the cache:', error)
  }
}
