import { write } from '../../database'
import { servicios } from '../../database/tables'
import { openShop, saveProducto } from '../../database/testing/testShop'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { barcodeForms, comparableBarcode, findAllByBarcode, findByBarcode } from './barcodes'

it.each([
  ['012345678905', '0012345678905', '12345678905'],
  ['0012345678905', '012345678905', '12345678905'],
  ['04252614', '042100005264', '0042100005264', '42100005264'],
  ['042100005264', '0042100005264', '04252614', '42100005264'],
  ['01234133', '012300000413', '0012300000413', '12300000413'],
  ['012340000013', '0012340000013', '01234143'],
  ['0012345000058', '012345000058', '01234558', '12345000058'],
  // Spreadsheets cut the zeros of a code: its last digit tells it from the number of a supplier.
  ['81128001230', '081128001230', '0081128001230'],
  ['9800895007', '009800895007', '0009800895007'],
  ['81128001231'],
  ['081128001231', '0081128001231'],
  ['7501055363278'],
  ['75010553'],
  [' 12-A '],
])('knows the forms of %s', (code, ...others) => {
  expect(barcodeForms(code)).toEqual([code.trim(), ...others])
})

it.each([
  ['978-607-31-0001-4', '9786073100014', '6073100019', '607-31-0001-9', '978-6073100014', ' 9786073100014'],
  ['0-8044-2957-X', '080442957x', '9780804429573'],
  ['04252614', '042100005264', '0042100005264'],
])('knows that %s is %s', (code, ...others) => {
  for (const other of others) expect(comparableBarcode(other)).toBe(comparableBarcode(code))
  for (const other of others) expect(barcodeForms(other)).toContain(code)
})

it('finds what a scanned code belongs to, however it was stored', async () => {
  await openShop('centro')
  useDatabaseSelectionStore.getState().setSelectedOwnerId('ana')
  await saveProducto('refresco', { codigoBarras: '012345678905' })
  await saveProducto('doble', { codigoBarras: '0012345678905' })
  await saveProducto('bourbon', { codigoBarras: '81128001230' })
  await saveProducto('azul', { codigoBarras: '7501055363278', parentId: 'playera' })
  await saveProducto('borrado', { codigoBarras: '75010553', isDeleted: true })
  await saveProducto('sin codigo', { codigoBarras: '' })
  const service = {
    id: 'corte',
    nombre: 'Corte',
    precioPublico: 1,
    categoriaId: '',
    codigoBarras: '75010553',
    userId: 'ana',
  }
  await write('test', (tx) => tx.insert(servicios).values(service))
  await saveProducto('vaso', { codigoBarras: '20000001' })
  await saveProducto('chico', { codigoBarras: '20000001', parentId: 'vaso' })
  await saveProducto('plato', { codigoBarras: '20000001' })
  const found = async (code: string) => (await findByBarcode(code))?.id
  const all = async (code: string) => (await findAllByBarcode(code)).map(({ id }) => id)
  expect(await found('012345678905')).toBe('refresco')
  expect(await found('0012345678905')).toBe('doble')
  expect(await found('081128001230')).toBe('bourbon')
  expect(await found('7501055363278')).toBe('azul')
  expect(await found('75010553')).toBeUndefined()
  expect(await all('75010553')).toEqual(['corte'])
  expect(await all('012345678905')).toEqual(['refresco'])
  expect((await all('20000001')).sort()).toEqual(['chico', 'plato'])
  await saveProducto('gorra')
  for (const id of ['ch', 'g']) await saveProducto(id, { codigoBarras: '30000008', parentId: 'gorra' })
  expect(await found('30000008')).toBe('gorra')
  expect(await found(' ')).toBeUndefined()
})
