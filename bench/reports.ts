import type { Driver } from '../src/database/driver'
import { listMovimientos, readMovimientos } from '../src/reports/movimientos/readMovimientos'
import { readReabastecimiento } from '../src/reports/reabastecimiento/readReabastecimiento'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'

const place = { ownerId: 'lupita', tiendaId: STORES[0]! }

/** How much of each product the store has sold: the least that a restock report has to add up. */
const sold = (driver: Driver) =>
  driver.all(
    `select l.producto_id, sum(l.cantidad) from movimientos m join movimiento_productos l on l.movimiento_id = m.id
     where m.tienda_id = ? and m.tipo_movimiento = 'Venta' and m.is_deleted = 0 and l.is_deleted = 0 group by 1`,
    [place.tiendaId],
  )

/** All lines of its documents, as they stand. */
const moved = (driver: Driver) =>
  driver.all(
    `select p.nombre, m.tipo_movimiento, m.fecha, l.cantidad, l.precio_unitario
     from movimientos m join movimiento_productos l on l.movimiento_id = m.id join productos p on p.id = l.producto_id
     where m.tienda_id = ? and m.is_deleted = 0 and l.is_deleted = 0 order by m.fecha desc`,
    [place.tiendaId],
  )

export const reports: Measurement[] = [
  (driver) =>
    compare('Restock of a store with 20,000 products', {
      form: { run: () => readReabastecimiento(place) },
      bare: { run: () => sold(driver) },
      limit: 2,
      rounds: 20,
    }),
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
