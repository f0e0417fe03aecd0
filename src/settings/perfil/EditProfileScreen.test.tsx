import { fireEvent, screen } from '@testing-library/react-native'
import { eq } from 'drizzle-orm'
import { write } from '../../database'
import { usuarios } from '../../database/tables'
import { openCounter, signIn } from '../../session/testCounter'
import { openPage } from '../../ui/testPages'
import { AccountCard } from '../AccountCard'
import { EditProfileScreen } from './EditProfileScreen'
import { saveOwnProfile } from './perfilPropio'

jest.mock('./perfilPropio', () => ({ saveOwnProfile: jest.fn(async () => {}) }))

const pages = { Configuracion: AccountCard, EditProfile: EditProfileScreen }

beforeEach(async () => {
  jest.mocked(saveOwnProfile).mockClear()
  await openCounter()
  signIn('beto')
})

function typePhone(text: string) {
  const phone = screen.getByLabelText('Número de Teléfono')
  fireEvent.changeText(phone, text)
  fireEvent(phone, 'blur')
}

it('saves once what was typed, also when the page goes before the field is left', async () => {
  signIn('ana')
  openPage(pages, 'EditProfile')
  await screen.findByDisplayValue('ana')
  typePhone('442 555 0134')
  fireEvent.changeText(screen.getByLabelText('Nombre Completo'), 'Ana Luna')
  screen.unmount()
  expect(jest.mocked(saveOwnProfile).mock.calls).toEqual([
    [{ telefono: '442 555 0134' }],
    [{ nombre: 'Ana Luna' }],
  ])
})

it('sends a photo that waits in the record along with the next change', async () => {
  const photoUrl = 'data:image/jpeg;base64,x'
  await write('test', (tx) => tx.update(usuarios).set({ photoUrl }).where(eq(usuarios.id, 'b')))
  openPage(pages, 'EditProfile')
  await screen.findByDisplayValue('Beto')
  expect(screen.getByLabelText('Nombre Completo')).toBeDisabled()
  typePhone('442')
  expect(saveOwnProfile).toHaveBeenCalledWith({ photoUrl, telefono: '442' })
})

it('shows in the settings the name that he typed, though his account has not heard of it', async () => {
  openPage(pages, 'Configuracion')
  await screen.findByText('Beto')
})
