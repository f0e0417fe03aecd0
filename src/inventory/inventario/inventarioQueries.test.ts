import { db, write } from '../../database'
import {
  categorias,
  type Producto,
  productoUbicaciones,
  type Servicio,
  servicios,
  stockPorTienda,
} from '../../database/tables'
import { openShop, saveAttribute, saveProducto } from '../../database/testing/testShop'
import { queryAuthors } from '../catalogue/authors'
import { type InventarioFilters, queryCards, queryInventario, queryVariants } from './inventarioQueries'

const common = { userId: 'ana', isDeleted: false }
const saveServicio = (id: string, values: Partial<Servicio> = {}) =>
  write('test', (tx) =>
    tx.insert(servicios).values({ ...common, id, nombre: id, precioPublico: 1, categoriaId: '', ...values }),
  )
const put = (productoId: string, ubicacionId: string, isDeleted = false) =>
  write('test', (tx) =>
    tx.insert(productoUbicaciones).values({ ...common, productoId, ubicacionId, isDeleted }),
  )

async function find(filters: Partial<InventarioFilters>) {
  const [row] = await db.values<[string, string]>(queryInventario('ana', { text: '', ...filters }))
  const [all, byVariant] = row!.map((ids) => JSON.parse(ids).join(' '))
  return { all, byVariant }
}

beforeEach(async () => {
  await openShop('centro')
  await write('test', (tx) => tx.insert(categorias).values({ ...common, id: 'oculta', nombre: 'Conceptos' }))
})

it('lists products and services by name, as people sort them, and variants under their product', async () => {
  for (const nombre of ['zapato', 'Ñandú', 'Nuez', 'árbol', 'Cuaderno', 'CÁMARA']) await saveProducto(nombre)
  await saveProducto('variante', { parentId: 'Nuez' })
  await saveProducto('ajeno', { userId: 'otro' })
  await saveServicio('Armado')
  await saveServicio('Flete', { categoriaId: 'oculta' })
  expect(await find({})).toEqual({ all: 'árbol Armado CÁMARA Cuaderno Nuez Ñandú zapato', byVariant: '' })
})

describe('with variants', () => {
  const save = (id: string, values: Partial<Producto>) => saveProducto(id, { categoriaId: 'ropa', ...values })
  beforeEach(async () => {
    await save('playera', { categoriaId: 'oferta', marcaId: 'luz' })
    await save('azul', { nombre: 'playera azul', parentId: 'playera', codigoBarras: '012345678905' })
    await save('roja', { nombre: 'playera roja', parentId: 'playera', marcaId: 'olmo' })
    await save('huerfana', { nombre: 'playera azul', parentId: 'borrada' })
    await save('borrada', { isDeleted: true })
    await save('gorra', { nombre: 'gorra azul', marcaId: 'luz' })
  })

  it.each<[string, Partial<InventarioFilters>, string, string]>([
    ['a word of a variant', { text: ' AZÚL ' }, 'gorra playera', 'playera'],
    ['its barcode in another form', { text: '0012345678905' }, 'playera', 'playera'],
    ['a word of both', { text: 'playera' }, 'playera', 'playera'],
    // What is chosen without a word is chosen for the product.
    ['the category of its variants', { categoriaId: 'ropa' }, 'gorra', ''],
    [
      'a word in the category of its variants',
      { text: 'azul', categoriaId: 'ropa' },
      'gorra playera',
      'playera',
    ],
    ['another brand', { text: 'azul', marcaId: 'm' }, '', ''],
    ['the brand that only a variant has', { marcaId: 'olmo' }, 'playera', 'playera'],
    ['its own brand', { marcaId: 'luz' }, 'gorra playera', ''],
  ])('finds a product by %s', async (_, filters, all, byVariant) => {
    expect(await find(filters)).toEqual({ all, byVariant })
  })

  it('finds it by the shelf of a variant, and tells which one lies there', async () => {
    await put('azul', 'caja')
    await put('gorra', 'estante')
    await put('roja', 'estante', true)
    await saveServicio('planchado', { ubicacionId: 'caja' })
    const filters = { text: '', ubicacionIds: ['estante', 'caja'] }
    expect((await find(filters)).all).toBe('gorra planchado playera')
    const variants = await queryVariants(['playera'], 'centro', filters)
    expect(variants.map(({ id, isFound }) => [id, isFound])).toEqual([
      ['azul', true],
      ['roja', false],
    ])
  })

  it('finds what is sold out or runs low, a product through its variants', async () => {
    for (const [id, stock] of Object.entries({ playera: 5, azul: 0, roja: 5, gorra: 50 })) {
      await write('stock', (tx) =>
        tx
          .insert(stockPorTienda)
          .values({ ...common, productoId: id, tiendaId: 'centro', stockActual: stock }),
      )
    }
    await saveServicio('planchado')
    const inStore = { ownerId: 'ana', tiendaId: 'centro' }
    const out = { text: '', stock: { ...inStore, filter: 'out_of_stock' as const } }
    expect(await find(out)).toEqual({ all: 'playera', byVariant: 'playera' })
    const variants = await queryVariants(['playera'], 'centro', out)
    expect(variants.filter(({ isFound }) => isFound).map(({ id }) => id)).toEqual(['azul'])
    expect((await find({ stock: { ...inStore, filter: 'low_stock' } })).all).toBe('playera')
  })

  it('looks for an author last: the product is the book, not its variants', async () => {
    await saveAttribute('playera', 'autor_editor', ' Juan Rulfo ')
    await saveAttribute('azul', 'autor_editor', 'Rosa Luna')
    expect(await queryAuthors()).toEqual([{ author: 'Juan Rulfo' }, { author: 'Rosa Luna' }])
    expect((await find({ autor: 'Juan Rulfo', text: 'azul' })).all).toBe('playera')
    expect((await find({ autor: 'Rosa Luna' })).all).toBe('')
  })

  it('reads all that a card shows', async () => {
    await saveAttribute('playera', 'stock_minimo', '4')
    await put('playera', 'estante')
    await save('verde', { parentId: 'playera', precioPublico: 12.5 })
    await write('test', (tx) =>
      tx
        .insert(stockPorTienda)
        .values({ ...common, productoId: 'playera', tiendaId: 'centro', stockActual: 3 }),
    )
    await saveServicio('planchado')
    expect(await queryCards(['planchado', 'playera'], 'centro')).toMatchObject([
      { id: 'planchado', producto: null, ubicaciones: '[]', variantes: 0, stock: null },
      {
        id: 'playera',
        variantes: 3,
        lowest: 1,
        highest: 12.5,
        stock: 3,
        minimum: 4,
        ubicaciones: '["estante"]',
      },
    ])
  })
})
