import { fireEvent, render, screen } from '@testing-library/react-native'
import { openCounter, signIn } from '../../session/testCounter'
import { ThemeProvider } from '../../ui'
import { EditProfileScreen } from './EditProfileScreen'
import { saveOwnProfile } from './perfilPropio'

jest.mock('./perfilPropio', () => ({ saveOwnProfile: jest.fn(async () => {}) }))

it('saves once what was typed, also when the page goes before the field is left', async () => {
  await openCounter()
  signIn('beto')
  render(
    <ThemeProvider>
      <EditProfileScreen />
    </ThemeProvider>,
  )
  await screen.findByDisplayValue('Beto')
  const phone = screen.getByLabelText('Número de Teléfono')
  fireEvent.changeText(phone, '442 555 0134')
  fireEvent(phone, 'blur')
  fireEvent.changeText(screen.getByLabelText('Nombre Completo'), 'Beto Luna')
  screen.unmount()
  expect(jest.mocked(saveOwnProfile).mock.calls).toEqual([
    [{ telefono: '442 555 0134' }],
    [{ nombre: 'Beto Luna' }],
  ])
})
