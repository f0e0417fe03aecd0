import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { write } from '../database'
import { perfiles, userTiendas } from '../database/tables'
import { sendRemoteNotification } from '../session/notifications/NotificationService'
import { checkConfirmation } from '../session/signin/emailConfirmation'
import {
  createUserWithInvitation,
  findEmailProblem,
  needsInvitation,
  updateUserWithInvitation,
} from '../session/team/collaborators'
import { type } from '../ui/testPages'
import { isSheetOpen, openSheet, openShop, saveButton } from './testSheet'

jest.mock('../session/team/collaborators')
jest.mock('../session/notifications/NotificationService')
jest.mock('../session/signin/emailConfirmation')

const checked = jest.mocked(checkConfirmation)
const create = jest.mocked(createUserWithInvitation)
const update = jest.mocked(updateUserWithInvitation)

beforeEach(async () => {
  jest.clearAllMocks()
  jest.mocked(needsInvitation).mockImplementation((_, current) => !current)
  checked.mockResolvedValue(true)
  await openShop()
})

it('invites somebody into every store under the first profile, once', async () => {
  openSheet('AddUsuarioModal')
  await screen.findByLabelText('Nombre completo')
  type('Nombre completo', 'Beto')
  expect(saveButton()).toBeDisabled()
  type('Correo electrónico', 'beto@correo.mx')
  fireEvent.press(saveButton())
  fireEvent.press(saveButton())
  await waitFor(() => expect(isSheetOpen()).toBe(false))
  expect(create.mock.calls).toEqual([
    [
      {
        nombre: 'Beto',
        correo: 'beto@correo.mx',
        perfilId: 'cajera',
        tiendas: { centro: true, norte: true },
      },
    ],
  ])
  expect(sendRemoteNotification).toHaveBeenCalledWith('lupita', {
    titulo: '👥 Usuario creado',
    mensaje: 'Se ha dado acceso al usuario "Beto" (beto@correo.mx).',
    tipo: 'info',
    alertSwitch: 'permisosUsuariosAlertEnabled',
  })
})

it('lets the first profile be made on the way, and keeps the typing', async () => {
  await write('none', (tx) => tx.delete(perfiles))
  openSheet('AddUsuarioModal')
  await screen.findByLabelText('Nombre completo')
  type('Nombre completo', 'Beto')
  fireEvent.press(screen.getByRole('button', { name: 'Crear perfil' }))
  await screen.findByLabelText('Nombre del Perfil / Rol')
  type('Nombre del Perfil / Rol', 'Vendedor')
  fireEvent.press(screen.getByRole('button', { name: 'Guardar Perfil' }))
  await screen.findByLabelText('Perfil de acceso: Vendedor')
  expect(screen.getByDisplayValue('Beto')).toBeTruthy()
})

it('saves a collaborator only once he is loaded, with what was changed', async () => {
  await write('access', (tx) =>
    tx.insert(userTiendas).values([
      { usuarioId: 'ana', tiendaId: 'centro', userId: 'lupita' },
      { usuarioId: 'ana', tiendaId: 'norte', userId: 'lupita', isDeleted: true },
    ]),
  )
  openSheet('AddUsuarioModal', { usuarioId: 'ana' })
  fireEvent.press(saveButton())
  await screen.findByDisplayValue('Ana')
  fireEvent.press(screen.getByRole('switch', { name: 'Centro' }))
  // The owner's other phone opens a store to her meanwhile.
  await act(() => write('access', (tx) => tx.update(userTiendas).set({ isDeleted: false })))
  await waitFor(() => expect(screen.getByRole('switch', { name: 'Norte' })).toBeChecked())
  fireEvent.press(saveButton())
  await waitFor(() => expect(isSheetOpen()).toBe(false))
  expect(update.mock.calls).toEqual([
    [
      expect.objectContaining({ id: 'ana' }),
      {
        nombre: 'Ana',
        correo: 'ana@correo.mx',
        perfilId: 'cajera',
        tiendas: { centro: false, norte: true },
      },
    ],
  ])
})

it('asks the owner to confirm her address before she invites, and then goes on', async () => {
  checked.mockResolvedValueOnce(false)
  openSheet('AddUsuarioModal')
  await screen.findByLabelText('Nombre completo')
  type('Nombre completo', 'Beto')
  type('Correo electrónico', 'beto@correo.mx')
  fireEvent.press(saveButton())
  fireEvent.press(await screen.findByText('Ya lo confirmé'))
  await waitFor(() => expect(isSheetOpen()).toBe(false))
  expect(create).toHaveBeenCalledTimes(1)
})

it('says what is lost before the old address of a collaborator loses its access', async () => {
  jest.mocked(needsInvitation).mockReturnValue(true)
  openSheet('AddUsuarioModal', { usuarioId: 'ana' })
  await screen.findByDisplayValue('Ana')
  type('Correo electrónico', 'ana.luz@correo.mx')
  for (const answer of ['Cancelar', 'Cambiar']) {
    expect(update).not.toHaveBeenCalled()
    await waitFor(() => expect(saveButton()).toBeEnabled())
    fireEvent.press(saveButton())
    await screen.findByText(/^ana@correo.mx ya no podrá abrir tu negocio. Lo que haya vendido sin conexión/)
    fireEvent.press(screen.getByRole('button', { name: answer }))
  }
  await waitFor(() => expect(update).toHaveBeenCalledTimes(1))
})

it('keeps the typing when the address is wrong or the cloud is out of reach', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {})
  openSheet('AddUsuarioModal')
  await screen.findByLabelText('Nombre completo')
  type('Nombre completo', 'Otra Ana')
  type('Correo electrónico', 'ana@correo.mx')
  jest.mocked(findEmailProblem).mockResolvedValueOnce('Ana ya tiene este correo.')
  fireEvent.press(saveButton())
  await screen.findByText('Ana ya tiene este correo.')
  expect(create).not.toHaveBeenCalled()

  type('Correo electrónico', 'otra@correo.mx')
  expect(screen.queryByText('Ana ya tiene este correo.')).toBeNull()
  create.mockRejectedValueOnce(new Error('offline'))
  fireEvent.press(saveButton())
  await screen.findByText('No se pudo guardar el usuario. Por favor, inténtalo de nuevo.')
  expect(screen.getByDisplayValue('Otra Ana', { includeHiddenElements: true })).toBeTruthy()
  expect(sendRemoteNotification).not.toHaveBeenCalled()
})

it('offers no saving of somebody who is gone', async () => {
  openSheet('AddUsuarioModal', { usuarioId: 'gone' })
  await screen.findByText('No se encontró el usuario')
  expect(screen.queryByRole('button', { name: /^Guardar/ })).toBeNull()
})
