import { db, write } from '../../database'
import { productoUbicaciones, ubicaciones } from '../../database/tables'
import { saveProducto } from '../../database/testing/testShop'
import { openCounter, signIn } from '../../session/testCounter'
import { assignUbicacion } from './assignUbicacion'

const common = { userId: 'ana', isDeleted: false }
const shelves = { caja: 'centro', cajón: 'centro', estante: 'centro', vitrina: 'centro', pared: 'norte' }

beforeEach(async () => {
  await openCounter()
  signIn('ana')
  await write('test', async (tx) => {
    await tx
      .insert(ubicaciones)
      .values(Object.entries(shelves).map(([id, tiendaId]) => ({ ...common, id, nombre: id, tiendaId })))
    await tx.insert(productoUbicaciones).values(
      ['caja', 'estante', 'pared', 'borrada'].map((id) => ({
        ...common,
        id,
        productoId: 'cafe',
        ubicacionId: id,
      })),
    )
  })
})

const places = async (isDeleted = false) => {
  const links = await db.select().from(productoUbicaciones).orderBy(productoUbicaciones.productoId)
  return links
    .filter((link) => link.isDeleted === isDeleted)
    .map(({ productoId, ubicacionId }) => `${productoId} ${ubicacionId}`)
    .sort()
}

it('puts products on one shelf of this store, and leaves them on those of others', async () => {
  await assignUbicacion(['cafe', 'taza'], 'vitrina')
  expect(await places()).toEqual(['cafe pared', 'cafe vitrina', 'taza vitrina'])
  expect(await places(true)).toEqual(['cafe borrada', 'cafe caja', 'cafe estante'])
  // Who lies there already stays, and isn't sent to the cloud again.
  const before = await db.select().from(productoUbicaciones)
  await assignUbicacion(['cafe'], 'vitrina')
  expect(await db.select().from(productoUbicaciones)).toEqual(before)
})

it('takes products off all shelves of this store', async () => {
  await assignUbicacion(['cafe'], null)
  expect(await places()).toEqual(['cafe pared'])
})

it('moves the sizes that lie beside their product in this store, and leaves them on their other shelves', async () => {
  for (const [id, ...own] of [
    ['chico', 'caja', 'cajón'],
    ['grande', 'pared'],
  ] as const) {
    await saveProducto(id, { parentId: 'cafe' })
    await write('test', (tx) =>
      tx
        .insert(productoUbicaciones)
        .values(own.map((ubicacionId) => ({ ...common, productoId: id, ubicacionId }))),
    )
  }
  await assignUbicacion(['cafe'], 'vitrina')
  const after = ['cafe pared', 'cafe vitrina', 'chico cajón', 'chico vitrina', 'grande pared']
  expect(await places()).toEqual(after)
})

it('changes nothing for a shelf that is gone, and for those who may not', async () => {
  const before = await places()
  await expect(assignUbicacion(['cafe'], 'borrada')).rejects.toThrow('La ubicación ya no existe')
  signIn('beto')
  await write('test', (tx) => tx.run('update perfiles set productos_editar = 0'))
  await expect(assignUbicacion(['cafe'], 'vitrina')).rejects.toThrow('No tienes permiso')
  expect(await places()).toEqual(before)
})
