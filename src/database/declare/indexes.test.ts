import { sql } from 'drizzle-orm'
import { db } from '../'
import { openShop } from '../testing/testShop'

beforeEach(() => openShop('centro'))

const own = `user_id = 'ana' and is_deleted = 0`

// Each runs all day, over years of records. The file never gets statistics (`analyze`), so every phone reads as this test
// does. With them SQLite reads a whole table to look something up in a column that the shop doesn't use: who has no
// variants has the same nothing in all rows.
it.each([
  ['movimientos', `tienda_id = 'centro' order by fecha desc limit 50`],
  ['movimientos', `tienda_id = 'centro' and fecha > 1 and fecha <= 2`],
  ['movimientos', `tienda_id = 'centro' and tipo_movimiento = 'Venta' order by fecha desc limit 50`],
  ['movimientos', `cliente_id = 'ines'`],
  ['movimientos', `tipo_movimiento = 'Venta' and metodo_pago in ('credito', 'apartado')`],
  ['movimiento_productos', `movimiento_id = 'venta'`],
  ['movimiento_productos', `producto_id = 'taza'`],
  ['productos', `codigo_barras in ('750', '751')`],
  ['gastos', `tienda_id = 'centro' and fecha > 1 and fecha <= 2`],
  ['ordenes_servicio', `tienda_id = 'centro' and estado = 'pendiente'`],
  ['ordenes_servicio', `tienda_id = 'centro' order by created_at desc limit 50`],
])('finds %s where %s without reading or sorting all', async (table, condition) => {
  const plan = await db.values(
    sql.raw(`explain query plan select * from ${table} where ${own} and ${condition}`),
  )
  const [step, ...more] = plan.map((row) => String(row.at(-1)))
  expect(more).toEqual([])
  // All that the condition compares is looked up in the index.
  const compared = condition.replace(/order by.*/, '').match(/\w+(?= (?:=|>|<=|in) )/g)!
  for (const column of compared) expect(step).toMatch(new RegExp(`\\(.*\\b${column}[=<>]`))
})
