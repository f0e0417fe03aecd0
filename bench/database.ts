import { and, desc, eq } from 'drizzle-orm'
import { database, db, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { alive } from '../src/database/query/conditions'
import { stockOf } from '../src/database/stock/stockRule'
import {
  DocumentType,
  movimientoHistorial,
  movimientoProductos,
  movimientos,
  productos,
} from '../src/database/tables'
import { createDocument } from '../src/ledger/documents/createDocument'
import { attach, detach, insertBare } from './bareForm'
import { compare, compareRead, inMs, type Measurement, measure } from './compare'
import { createSale, createShop, ROWS, SALE_LINES, STORES } from './data'

function bulkLoad(driver: Driver) {
  const shop = createShop('lupita')
  return compare(`Bulk load of ${ROWS} rows`, {
    form: {
      prepare: () => attach(driver).then(() => database.reset()),
      run: () =>
        write('bulkLoad', async (tx) => {
          for (const [table, rows] of shop) await tx.upsert(table, rows)
        }),
    },
    bare: {
      prepare: () => database.reset().then(() => detach(driver)),
      run: () => insertBare(driver, shop),
    },
    limit: 1.5,
    rounds: 3,
  })
}

async function sale(driver: Driver) {
  const products = await db.select({ id: productos.id }).from(productos)
  return compare(`Sale of ${SALE_LINES} lines`, {
    form: {
      prepare: () => attach(driver),
      run: () =>
        write('sale', (tx) =>
          createDocument(tx, {
            tipoMovimiento: DocumentType.venta,
            tiendaId: STORES[0]!,
            metodoPago: 'efectivo',
            lines: createSale(products).lines,
          }),
        ),
    },
    bare: {
      prepare: () => detach(driver),
      run: async () => {
        const { sale, lines, entry } = createSale(products)
        await driver.all('select max(numero_documento) from movimientos where tipo_movimiento = ?', [
          DocumentType.venta,
        ])
        return insertBare(driver, [
          [movimientos, [{ ...sale }]],
          [movimientoProductos, lines],
          [movimientoHistorial, [entry]],
        ])
      },
    },
    limit: 2,
    rounds: 10,
    runs: 30,
  })
}

const BOUGHT = 100

/** Saves a purchase. That is slow work: the new average cost of each product follows from all its documents in the shop. */
async function purchase() {
  const products = await db.select({ id: productos.id }).from(productos).limit(BOUGHT)
  const lines = products.map(({ id }) => ({ productoId: id, cantidad: 12, precioUnitario: 80 }))
  const buy = () =>
    write('purchase', (tx) =>
      createDocument(tx, {
        tipoMovimiento: DocumentType.compra,
        tiendaId: STORES[0]!,
        metodoPago: 'externo',
        estadoCompra: 'Completado',
        lines,
      }),
    )
  return inMs(`Purchase of ${BOUGHT} products`, await measure({ run: buy }, 20), 100)
}

const newestDocuments = compareRead(
  '50 newest of 40,000 documents',
  () =>
    db
      .select()
      .from(movimientos)
      .where(and(eq(movimientos.tiendaId, STORES[0]!), alive(movimientos)))
      .orderBy(desc(movimientos.fecha))
      .limit(50),
  `select * from movimientos indexed by movimientos_tienda_id_fecha
   where tienda_id = ? and is_deleted = 0 order by fecha desc limit 50`,
  [STORES[0]!],
)

/** The stock in plain SQL. Its rows are right for this shop only, which has neither variants nor kits. */
const PLAIN_STOCK = `
  with counted as materialized (
    select l.producto_id as id, l.cantidad, max(m.fecha) as fecha
    from movimientos m join movimiento_productos l on l.movimiento_id = m.id
    where m.tienda_id = ?1 and m.tipo_movimiento = '${DocumentType.comprobacion}' group by 1),
  moved as (
    select l.producto_id as id, sum(l.cantidad * case m.tipo_movimiento when '${DocumentType.venta}' then -1 else 1 end) as cantidad
    from movimientos m join movimiento_productos l on l.movimiento_id = m.id
    left join counted c on c.id = l.producto_id
    where m.tienda_id = ?1 and (c.fecha is null or m.fecha > c.fecha) group by 1)
  select p.id, ?1, ifnull(counted.cantidad, 0) + ifnull(moved.cantidad, 0)
  from productos p left join counted on counted.id = p.id left join moved on moved.id = p.id`

function stock(driver: Driver) {
  const tiendaId = STORES[0]!
  return compare('Stock of all products in a store', {
    form: { run: () => db.values(stockOf({ tiendaId })) },
    bare: { run: () => driver.all(PLAIN_STOCK, [tiendaId]) },
    limit: 1.5,
    rounds: 15,
  })
}

/** The work that people wait for many times a day. */
export const daily: Measurement[] = [bulkLoad, sale, purchase, newestDocuments, stock]
