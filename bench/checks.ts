import { asc } from 'drizzle-orm'
import { db, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { selectIds } from '../src/database/query/selectIds'
import { newRecord } from '../src/database/records/newRecord'
import { saveStock } from '../src/database/stock/stockCache'
import { stockQueue } from '../src/database/stock/stockQueue'
import { movimientoHistorial, movimientoProductos, movimientos, productos } from '../src/database/tables'
import {
  addCounted,
  type CountItem,
  readStoredComprobacion,
} from '../src/documents/comprobaciones/comprobacion'
import { createComprobacion } from '../src/documents/comprobaciones/comprobacionesService'
import { readStored } from '../src/ledger/documents/readDocument'
import { attach, detach, insertBare } from './bareForm'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'

const LINES = 2000
const tiendaId = STORES[0]!

/** The lines of a stock check in which somebody has counted 2,000 products. */
async function countShelves(): Promise<readonly CountItem[]> {
  const goods = await db.select().from(productos).orderBy(asc(productos.nombre)).limit(LINES)
  return goods
    .flatMap((producto) => addCounted([], producto, 5))
    .map((item) => ({ ...item, quantity: 4, countedAt: END }))
}

const saveCheck = async () => createComprobacion(tiendaId, { cartItems: await countShelves(), comments: '' })

const open: Measurement = async (driver) => {
  const { id, fecha } = await saveCheck()
  return compare('Open a stock check with 2,000 lines', {
    form: { run: () => readStoredComprobacion(id) },
    bare: { run: () => openBare(driver, id, fecha) },
    limit: 3,
    rounds: 15,
  })
}

/** Reads the same rows, and adds up the lines of each product without any rule. */
async function openBare(driver: Driver, id: string, fecha: number) {
  const lines = 'from movimiento_productos where movimiento_id = ? and is_deleted = 0'
  await driver.all('select * from movimientos where id = ?', [id])
  await driver.all(`select * ${lines} order by created_at, id`, [id])
  await driver.all(`select * from productos where id in (select producto_id ${lines})`, [id])
  await driver.all(
    `select l.producto_id, sum(l.cantidad) from movimiento_productos counted
     cross join movimiento_productos l on l.producto_id = counted.producto_id and l.is_deleted = 0
     cross join movimientos m on m.id = l.movimiento_id
     where counted.movimiento_id = ? and m.tienda_id = ? and m.fecha <= ? and m.is_deleted = 0 group by 1`,
    [id, tiendaId, fecha],
  )
}

const save: Measurement = async (driver) => {
  const cartItems = await countShelves()
  const ids = cartItems.map(({ productId }) => productId)
  const { id } = await createComprobacion(tiendaId, { cartItems, comments: '' })
  const { movimiento, lines } = (await readStored(db, id))!
  const entry = (await db.select().from(movimientoHistorial).limit(1))[0]!
  return compare('Save a stock check with 2,000 lines', {
    form: {
      async prepare() {
        await attach(driver)
        // The app saves the stock by itself a moment after every change.
        await write('settle', async (tx) => {
          await saveStock(tx, { productos: selectIds(ids) })
          await tx.delete(stockQueue)
        })
      },
      run: () => createComprobacion(tiendaId, { cartItems, comments: '' }),
    },
    bare: {
      prepare: () => detach(driver),
      async run() {
        await driver.all(
          'select * from stock_por_tienda where tienda_id = ? and producto_id in (select value from json_each(?))',
          [tiendaId, JSON.stringify(ids)],
        )
        await driver.all('select max(numero_documento) from movimientos where tipo_movimiento = ?', [
          movimiento.tipoMovimiento,
        ])
        const header = { ...movimiento, ...newRecord(movimiento.userId) }
        await insertBare(driver, [
          [movimientos, [header]],
          [
            movimientoProductos,
            lines.map((line) => ({ ...line, ...newRecord(line.userId), movimientoId: header.id })),
          ],
          [movimientoHistorial, [{ ...entry, ...newRecord(entry.userId), movimientoId: header.id }]],
        ])
      },
    },
    limit: 3,
    rounds: 15,
  })
}

/** Somebody counts a whole store. */
export const checks = [open, save]
