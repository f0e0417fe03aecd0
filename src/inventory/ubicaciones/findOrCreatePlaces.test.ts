import { write } from '../../database'
import { ubicaciones } from '../../database/tables'
import { openShop } from '../../database/testing/testShop'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { findOrCreatePlaces } from './findOrCreatePlaces'
import { createUbicacion, queryUbicaciones, updateUbicacion } from './ubicacionesService'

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

it('makes a place once that two phones both make, in whichever way', async () => {
  await openShop('centro')
  useDatabaseSelectionStore.setState({ selectedOwnerId: 'ana' })
  const here = await find('Sala > Nivel 1')
  await write('elsewhere', (tx) => tx.delete(ubicaciones))
  const create = (nombre: string, parentId: string | null) =>
    createUbicacion({ nombre, descripcion: '' }, { parentId, tiendaId: 'centro' })
  expect(await create('nivel 1', await create('Sala', null))).toBe(here)
  await updateUbicacion(here!, { nombre: 'Nivel 2' })
  expect(await find('Sala > Nivel 1')).not.toBe(here)
})
