import { sql } from 'drizzle-orm'
import { queryStockSummary } from '../src/app/dashboard/stockSummary'
import { db, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { stockPorTienda } from '../src/database/tables'
import { queryCards, queryInventario } from '../src/inventory/inventario/inventarioQueries'
import { compare, type Measurement } from './compare'
import { STORES } from './data'

/** How many cards the list reads together. */
const SHOWN = 50

/** Reads what the list needs when it opens: all its products by name, and all that its first cards show. */
async function open(text: string) {
  const [row] = await db.values<[string, string]>(queryInventario('lupita', { text }))
  return queryCards(JSON.parse(row![0]).slice(0, SHOWN), STORES[0]!)
}

/** Reads the same list in plain SQL, without accents, variants, shelves and settings. */
async function openBare(driver: Driver, text: string) {
  const found = `from productos where is_deleted = 0 and parent_id is null ${
    text && 'and (nombre like ?1 or descripcion like ?1 or codigo_barras like ?1)'
  } order by nombre`
  const params = text ? [`%${text}%`] : []
  await driver.all(`select json_group_array(id) from (select id ${found})`, params)
  return driver.all(
    `select p.*, s.stock_actual from (select * ${found} limit ${SHOWN}) p
     left join stock_por_tienda s on s.producto_id = p.id and s.tienda_id = '${STORES[0]}'`,
    params,
  )
}

const opening =
  (name: string, text: string): Measurement =>
  (driver) =>
    compare(name, {
      form: { run: () => open(text) },
      bare: { run: () => openBare(driver, text) },
      limit: 2,
      rounds: 50,
    })

/** The home page asks this anew after each sale. */
const runningLow: Measurement = async (driver) => {
  // Of ten products one is sold out or runs low.
  await write('stock', (tx) => tx.update(stockPorTienda).set({ stockActual: sql`abs(random()) % 100` }))
  return compare('What runs low among them, for the home page', {
    form: { run: () => db.values(queryStockSummary('lupita', STORES[0]!)) },
    bare: {
      run: () =>
        driver.all(
          `select s.stock_actual <= 0, count(*) from stock_por_tienda s join productos p on p.id = s.producto_id
           where s.tienda_id = ? and s.stock_actual <= 10 and p.is_deleted = 0 group by 1`,
          [STORES[0]!],
        ),
    },
    limit: 4,
    rounds: 30,
  })
}

export const inventory: Measurement[] = [
  opening('Inventory of 20,000 products, first cards', ''),
  opening('  "modelo 12" typed', 'modelo 12'),
  opening('  a barcode typed', '7500000012345'),
  runningLow,
]
