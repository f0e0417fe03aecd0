import type { Usuario } from '../database/tables'
import type { Permission, Permissions } from '../session/business/permissions'
import type { Account } from '../session/business/useAuthStore'
import { offeredImports, settingsFor } from './settingsPages'
import { collaboratorsAmong } from './usuariosQueries'

it('offers only the pages that somebody may open', () => {
  const titles = (...rights: Permission[]) => {
    const permissions = Object.fromEntries(rights.map((right) => [right, true])) as Permissions
    return settingsFor(permissions).flatMap(({ pages }) => pages.map(({ title }) => title))
  }
  const all = titles('isOwner', 'sucursales_editar')
  expect(all.filter((title) => !titles('sucursales_editar').includes(title))).toEqual([
    'Usuarios',
    'Perfiles de Acceso',
  ])
  expect(all.filter((title) => !titles('isOwner').includes(title))).toEqual(['Empresa'])
})

it('offers an import to those who may write all that it brings', () => {
  const type = (...rights: Permission[]) =>
    ({ icon: 'file', title: '', text: '', rights, start: () => {} }) as const
  const products = type('productos_crear')
  const everything = type('productos_crear', 'gastos_crear')
  const permissions = { productos_crear: true, gastos_crear: false } as Permissions
  expect(offeredImports([products, everything], permissions)).toEqual([products])
})

it('does not count the owner among his collaborators', () => {
  const rows = [
    { id: '1', nombre: 'Zoe', correoElectronico: 'zoe@correo.mx' },
    { id: '2', nombre: 'Lupita', correoElectronico: ' LUPITA@tienda.mx ' },
    { id: 'lupita', nombre: 'Lupita', correoElectronico: 'vieja@tienda.mx' },
    { id: '3', nombre: 'Ángel', correoElectronico: '' },
  ] as Usuario[]
  const owner = { uid: 'lupita', email: 'Lupita@tienda.mx' } as Account
  expect(collaboratorsAmong(rows, owner).map(({ nombre }) => nombre)).toEqual(['Ángel', 'Zoe'])
})
