import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { db } from '../database'
import { perfiles } from '../database/tables'
import { PROFILE_PERMISSIONS, permissionsOf } from '../session/business/permissions'
import { type } from '../ui/testPages'
import { isSheetOpen, openSheet, openShop, saveButton } from './testSheet'

// On a busy machine 46 switches take their time.
jest.setTimeout(20_000)

const permission = (name: string) => screen.getByRole('switch', { name })
const named = async (nombre: string) => (await db.select().from(perfiles)).filter((p) => p.nombre === nombre)

beforeEach(openShop)

it('creates one profile that grants everything but what was switched off', async () => {
  openSheet('AddPerfilModal')
  type('Nombre del Perfil / Rol', '  ')
  expect(saveButton()).toBeDisabled()
  type('Nombre del Perfil / Rol', ' Vendedor ')
  fireEvent.press(permission('Eliminar Gastos'))
  fireEvent.press(screen.getByRole('button', { name: 'Gastos' }))
  fireEvent.press(saveButton())
  fireEvent.press(saveButton())
  await waitFor(() => expect(isSheetOpen()).toBe(false))

  const [vendedor, ...others] = await named('Vendedor')
  expect(others).toEqual([])
  expect(vendedor).toMatchObject({ isDefault: false, userId: 'lupita', sucursalesAcceso: true })
  const granted = permissionsOf(vendedor!)
  expect(PROFILE_PERMISSIONS.filter((name) => !granted[name])).toEqual(['gastos_eliminar'])
})

it('shows and saves a permission that an old profile has no value for as granted', async () => {
  openSheet('AddPerfilModal', { perfilId: 'cajera' })
  fireEvent.press(saveButton())
  await screen.findByDisplayValue('Cajera')
  expect(permission('Ver Ventas y Registro')).toBeChecked()
  expect(permission('Eliminar / Anular Ventas')).not.toBeChecked()
  fireEvent.press(saveButton())
  await waitFor(() => expect(isSheetOpen()).toBe(false))
  const [cajera] = await named('Cajera')
  expect(permissionsOf(cajera!)).toMatchObject({ ventas_ver: true, ventas_eliminar: false })
})

it('keeps the sheet open when saving failed', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {})
  openSheet('AddPerfilModal', { perfilId: 'admin' })
  await screen.findByDisplayValue('Administrador')
  type('Nombre del Perfil / Rol', 'Jefe')
  fireEvent.press(saveButton())
  await screen.findByText(/^Ya no se puede cambiar/)
  expect(isSheetOpen()).toBe(true)
})
