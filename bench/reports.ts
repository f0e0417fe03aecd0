import type { Driver } from '../src/database/file/driver'
import { rebuildAllStockCache } from '../src/database/stock/stockCache'
import { listMovimientos, readMovimientos } from '../src/reports/movimientos/readMovimientos'
import { readReabastecimiento } from '../src/reports/reabastecimiento/readReabastecimiento'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'

const place = { ownerId: 'lupita', tiendaId: STORES[0]! }

/** What the store has of each product and what it has sold, without minimums, variants and settings. */
const stocked = (driver: Driver) =>
  driver.all(
    `select p.id, p.nombre, p.created_at, s.stock_actual, sold.cantidad
     from productos p join stock_por_tienda s on s.producto_id = p.id and s.tienda_id = ?1
     left join (select l.producto_id, sum(l.cantidad) as cantidad
       from movimientos m join movimiento_productos l on l.movimiento_id = m.id
       where m.tienda_id = ?1 and m.tipo_movimiento = 'Venta' and m.is_deleted = 0 and l.is_deleted = 0
       group by l.producto_id) sold on sold.producto_id = p.id
     where p.is_deleted = 0 and s.stock_actual <= 10 order by p.nombre`,
    [place.tiendaId],
  )

/** Reads all lines of the store's documents in plain SQL. */
const moved = (driver: Driver) =>
  driver.all(
    `select p.nombre, m.tipo_movimiento, m.fecha, l.cantidad, l.precio_unitario
     from movimientos m join movimiento_productos l on l.movimiento_id = m.id join productos p on p.id = l.producto_id
     where m.tienda_id = ? and m.is_deleted = 0 and l.is_deleted = 0 order by m.fecha desc`,
    [place.tiendaId],
  )

export const reports: Measurement[] = [
  async (driver) => {
    // Other subjects have written thousands of documents. The app works out the stock in the background, this page doesn't.
    await rebuildAllStockCache(() => {})
    return compare('Restock of a store with 20,000 products', {
      form: { run: () => readReabastecimiento(place) },
      bare: { run: () => stocked(driver) },
      limit: 2,
      rounds: 20,
    })
  },
  (driver) =>
    compare('Stock movements of its first year', {
      form: {
        run: async () =>
          listMovimientos(
            await readMovimientos(place.tiendaId, { from: 0, to: END }),
            undefined,
            'modelo 12',
          ),
      },
      bare: { run: () => moved(driver) },
      limit: 2,
      rounds: 20,
    }),
]
