import { write } from '../../database'
import { ubicaciones } from '../../database/tables'
import { openShop } from '../../database/testShop'
import { findOrCreatePlaces } from './findOrCreatePlaces'
import { queryUbicaciones } from './ubicacionesService'

const place = { ownerId: 'ana', tiendaId: 'centro' }
const find = async (path: string) =>
  (await write('find', (tx) => findOrCreatePlaces(tx, place, [path]))).get(path)

it('makes only what a path lacks, whichever signs part its names', async () => {
  await openShop('centro')
  const common = { userId: 'ana', tiendaId: 'centro' }
  await write('test', (tx) =>
    tx.insert(ubicaciones).values([
      { ...common, id: 'bodega', nombre: 'Bodega' },
      { ...common, id: 'estante', nombre: 'Estante 1/2', parentId: 'bodega' },
    ]),
  )
  expect(await find('bodega > Estante 1/2')).toBe('estante')
  const caja = await find('Bodega, Estante 3 / Caja')
  expect(await find(' bodega / / estante 3 > caja')).toBe(caja)
  expect(await find(' / ')).toBeUndefined()
  expect((await queryUbicaciones('ana', 'centro')).map(({ nombre }) => nombre)).toEqual([
    'Bodega',
    'Caja',
    'Estante 1/2',
    'Estante 3',
  ])
})
