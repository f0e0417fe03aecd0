import { write } from '../../database'
import { servicios } from '../../database/tables'
import { openShop, saveProducto } from '../../database/testShop'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { barcodeForms, findByBarcode } from './barcodes'

it.each([
  ['012345678905', '0012345678905'],
  ['0012345678905', '012345678905'],
  ['04252614', '042100005264', '0042100005264'],
  ['042100005264', '0042100005264', '04252614'],
  ['01234133', '012300000413', '0012300000413'],
  ['012340000013', '0012340000013', '01234143'],
  ['0012345000058', '012345000058', '01234558'],
  ['7501055363278'],
  ['75010553'],
  [' 12-A '],
])('knows the forms of %s', (code, ...others) => {
  expect(barcodeForms(code)).toEqual([code.trim(), ...others])
})

it('finds what a scanned code belongs to, however it was stored', async () => {
  await openShop('centro')
  useDatabaseSelectionStore.getState().setSelectedOwnerId('ana')
  await saveProducto('refresco', { codigoBarras: '012345678905' })
  await saveProducto('doble', { codigoBarras: '0012345678905' })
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
  const found = async (code: string, services = false) => (await findByBarcode(code, { services }))?.id
  expect(await found('012345678905')).toBe('refresco')
  expect(await found('0012345678905')).toBe('doble')
  expect(await found('7501055363278')).toBe('azul')
  expect(await found('75010553')).toBeUndefined()
  expect(await found('75010553', true)).toBe('corte')
  expect(await found(' ')).toBeUndefined()
})
