import { write } from '../../database'
import { getStocks } from '../../database/stock/stock'
import { configuracionGlobal } from '../../database/tables'
import { openShop, saveMovimiento, saveProducto, saveStocked } from '../../database/testing/testShop'
import { reabastecimientoHtml } from './reabastecimientoHtml'
import { type ReabastecimientoFilters, readReabastecimiento } from './readReabastecimiento'
import { paceOf } from './restockPace'

jest.mock('../../database/stock/stock', () => {
  const stock = jest.requireActual('../../database/stock/stock')
  return { ...stock, getStocks: jest.fn(stock.getStocks) }
})

const read = (filters?: ReabastecimientoFilters) =>
  readReabastecimiento({ ownerId: 'ana', tiendaId: 'centro' }, filters)
const names = async (filters?: ReabastecimientoFilters) => (await read(filters)).map(({ nombre }) => nombre)

beforeEach(() => openShop('centro', 'norte'))

it('lists what has run out by name, and then what has come down to its minimum', async () => {
  await saveStocked('ábaco', 10)
  await saveStocked('block', 11)
  await saveStocked('goma', 3, { stock_minimo: '3' })
  await saveStocked('lápiz', 4, { stock_minimo: '3' })
  await saveStocked('pluma', 0, { stock_minimo: '-5' })
  await saveStocked('cuaderno', -2)
  await saveStocked('ajeno', 0, {}, { userId: 'otro' })
  await saveStocked('borrado', 0, {}, { isDeleted: true })
  expect(await names()).toEqual(['cuaderno', 'pluma', 'ábaco', 'goma'])
})

it('takes a general minimum of 0 for what it is', async () => {
  await write('config', (tx) =>
    tx.insert(configuracionGlobal).values({ userId: 'ana', stockMinimoGeneral: 0 }),
  )
  await saveStocked('goma', 1)
  await saveStocked('pluma', 0)
  expect(await names()).toEqual(['pluma'])
})

it('lets variants take over only whether a minimum applies', async () => {
  await saveStocked('playera', 0, { use_stock_minimo: 'false' })
  await saveStocked('azul', 0, {}, { parentId: 'playera' })
  await saveStocked('roja', 0, { use_stock_minimo: 'true' }, { parentId: 'playera' })
  await saveStocked('gorra', 0, { stock_ilimitado: 'true', stock_minimo: '99' })
  await saveStocked('gris', 12, {}, { parentId: 'gorra' })
  await saveStocked('negra', 2, {}, { parentId: 'gorra' })
  await saveStocked('ilimitada', -3, { stock_ilimitado: 'true' })
  expect(await names()).toEqual(['roja', 'negra'])
})

it('narrows the report', async () => {
  await saveStocked('a', 0, {}, { categoriaId: 'papel', marcaId: 'norma', tipoArticuloId: 'libreta' })
  await saveStocked('b', 0, {}, { categoriaId: 'papel', marcaId: 'scribe' })
  await saveStocked('c', 0, {}, { categoriaId: 'tinta' })
  expect(await names({ categoriaId: 'papel' })).toEqual(['a', 'b'])
  expect(await names({ categoriaId: 'papel', marcaId: 'scribe' })).toEqual(['b'])
  expect(await names({ categoriaId: 'papel', tipoArticuloId: 'libreta' })).toEqual(['a'])
})

it('counts all that the store ever sold or used up', async () => {
  const createdAt = Date.now() - 60 * 86_400_000
  await saveStocked('goma', 5, {}, { createdAt })
  const fecha = Date.now() - 30 * 86_400_000
  await saveMovimiento({ fecha }, { productoId: 'goma', cantidad: 20 }, { productoId: 'goma', cantidad: 4 })
  await saveMovimiento({ tiendaId: 'norte' }, { productoId: 'goma', cantidad: 100 })
  await saveMovimiento({ isDeleted: true }, { productoId: 'goma', cantidad: 100 })
  await saveMovimiento({ tipoMovimiento: 'Compra' }, { productoId: 'goma', cantidad: 100 })
  const [goma] = await read()
  expect(paceOf(goma!)).toEqual({ salidasPorMes: 12, tiempoDura: '2 semanas' })

  // Batches made it, and use it up.
  await saveMovimiento({ tipoMovimiento: 'Fabricación', fecha }, { productoId: 'goma', cantidad: 100 })
  await saveMovimiento({ tipoMovimiento: 'Fabricación', fecha }, { productoId: 'goma', cantidad: -24 })
  expect(paceOf((await read())[0]!).salidasPorMes).toBe(24)

  // It came to Quimbo with the sales of years before.
  await saveMovimiento({ fecha: Date.now() - 240 * 86_400_000 }, { productoId: 'goma', cantidad: 24 })
  expect(paceOf((await read())[0]!).salidasPorMes).toBe(9)
})

it('computes the stock that is missing, and never takes what it can not read for sold out', async () => {
  const check = { tipoMovimiento: 'Comprobacion de stock', fecha: 5 } as const
  await saveProducto('poco')
  await saveProducto('mucho')
  await saveMovimiento(check, { productoId: 'poco', cantidad: 3 }, { productoId: 'mucho', cantidad: 30 })
  expect(await read()).toMatchObject([{ nombre: 'poco', stockActual: 3 }])

  jest.mocked(getStocks).mockRejectedValueOnce(new Error('disk'))
  const logged = jest.spyOn(console, 'error').mockImplementation(() => {})
  expect(await read()).toEqual([])
  expect(logged).toHaveBeenCalledTimes(1)
})

it('prints names as they were typed', async () => {
  await saveStocked('<b>Lápiz</b> & "goma"', 0)
  const page = reabastecimientoHtml(await read(), 'Norte & Sur')
  expect(page).toContain('&#60;b&#62;Lápiz&#60;/b&#62; &#38; &#34;goma&#34;')
  expect(page).not.toContain('<b>Lápiz')
  expect(page).toContain(' · Norte &#38; Sur<')
})
