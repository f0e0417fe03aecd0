import type { Driver } from '../src/database/driver'
import { readReabastecimiento } from '../src/reports/reabastecimiento/readReabastecimiento'
import { compare, type Measurement } from './compare'
import { STORES } from './data'

const place = { ownerId: 'lupita', tiendaId: STORES[0]! }

/** How much of each product the store has sold: the least that a restock report has to add up. */
const sold = (driver: Driver) =>
  driver.all(
    `select l.producto_id, sum(l.cantidad) from movimientos m join movimiento_productos l on l.movimiento_id = m.id
     where m.tienda_id = ? and m.tipo_movimiento = 'Venta' and m.is_deleted = 0 and l.is_deleted = 0 group by 1`,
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
]
