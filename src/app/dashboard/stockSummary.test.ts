import { db, write } from '../../database'
import { configuracionGlobal } from '../../database/tables'
import { openShop, saveStocked } from '../../database/testing/testShop'
import { queryStockSummary, toStockLists } from './stockSummary'

const summary = async () => toStockLists(await db.values(queryStockSummary('ana', 'centro')))
const ids = async () => {
  const { low, out } = await summary()
  return { low: low.newest.map(({ id }) => id).sort(), out: out.newest.map(({ id }) => id).sort() }
}

beforeEach(() => openShop('centro', 'norte'))

it('counts what runs low and what is sold out, and names the newest', async () => {
  for (const [index, stock] of [10, 9, 8, 7, 11].entries()) {
    await saveStocked(`p${index}`, stock, {}, { createdAt: index })
  }
  await saveStocked('agotado', -2)
  await saveStocked('ajeno', 0, {}, { userId: 'otro' })
  await saveStocked('borrado', 0, {}, { isDeleted: true })
  const { low, out } = await summary()
  expect(low).toEqual({
    count: 4,
    newest: [
      { id: 'p3', nombre: 'p3', stock: 7 },
      { id: 'p2', nombre: 'p2', stock: 8 },
      { id: 'p1', nombre: 'p1', stock: 9 },
    ],
  })
  expect(out).toEqual({ count: 1, newest: [{ id: 'agotado', nombre: 'agotado', stock: -2 }] })
})

it('follows the settings of each product, and of its parent where it has none', async () => {
  await saveStocked('sin aviso', 1, { use_stock_minimo: 'false' })
  await saveStocked('sin aviso, agotado', 0, { use_stock_minimo: 'false' })
  await saveStocked('ilimitado', 999999, { stock_ilimitado: 'true' })
  await saveStocked('playera', 1, { stock_ilimitado: 'true', use_stock_minimo: 'false' })
  await saveStocked('azul', 0, {}, { parentId: 'playera' })
  // Its sizes run low, and not the product itself.
  await saveStocked('gorra', 0)
  await saveStocked('gorra chica', 500, {}, { parentId: 'gorra' })
  await saveStocked('roja', 0, { stock_ilimitado: 'false' }, { parentId: 'playera' })
  await saveStocked('verde', 1, { stock_ilimitado: 'false' }, { parentId: 'playera' })
  expect(await ids()).toEqual({ low: [], out: ['roja', 'sin aviso, agotado'] })
})

it.each([
  ['5', 5],
  ['30', 30],
  [' 4.5 piezas', 4.5],
  ['0', 0],
  ['muchos', 20],
  ['', 20],
])('takes %j for a minimum of %d', async (text, minimum) => {
  await write('config', (tx) =>
    tx.insert(configuracionGlobal).values({ userId: 'ana', stockMinimoGeneral: 20 }),
  )
  await saveStocked('bajo', minimum || 0.1, { stock_minimo: text })
  await saveStocked('bastante', minimum + 0.1, { stock_minimo: text })
  expect(await ids()).toEqual({ low: minimum ? ['bajo'] : [], out: [] })
})
