import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { DialogHost, ThemeProvider } from '../../ui'
import { register } from './accounts'
import { RegisterScreen } from './RegisterScreen'

jest.mock('./accounts', () => ({ register: jest.fn() }))

const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
const submit = () => screen.getByRole('button', { name: 'Registrarse' })

// Paper's fields show their placeholder a moment later.
jest.useFakeTimers()

beforeEach(() => {
  render(
    <ThemeProvider>
      <RegisterScreen />
      <DialogHost />
    </ThemeProvider>,
  )
})

it('opens the way only when everything is right, and says until then what is not', () => {
  type('Nombre completo', 'Lupita Allende')
  type('Correo electrónico', 'lupita@x.mx')
  expect(screen.getByText(/^Mínimo 8 caracteres/)).toBeOnTheScreen()
  type('Contraseña', 'secreto12')
  expect(screen.queryByText(/^Mínimo 8 caracteres/)).toBeNull()
  expect(screen.getByText('• La contraseña debe contener al menos una letra mayúscula.')).toBeOnTheScreen()
  type('Contraseña', 'Secreto12')
  type('Confirmar contraseña', 'Secreto1')
  expect(screen.getByText('• Las contraseñas no coinciden.')).toBeOnTheScreen()
  expect(submit()).toBeDisabled()
  type('Confirmar contraseña', 'Secreto12')
  expect(submit()).toBeEnabled()
})

it('refuses what the keyboard sends too early', async () => {
  await act(async () => void fireEvent(screen.getByLabelText('Confirmar contraseña'), 'submitEditing'))
  expect(screen.getByText('Por favor, completa todos los campos.')).toBeOnTheScreen()
  expect(register).not.toHaveBeenCalled()
  fireEvent.press(screen.getByRole('button', { name: 'OK' }))
})

it('hands everything over as typed, and keeps it when the address is taken', async () => {
  jest.mocked(register).mockRejectedValue({ code: 'auth/email-already-in-use' })
  type('Nombre completo', ' Lupita ')
  type('Correo electrónico', 'Lupita@x.mx ')
  type('Contraseña', 'Secreto12')
  type('Confirmar contraseña', 'Secreto12')
  await act(async () => void fireEvent.press(submit()))
  expect(register).toHaveBeenCalledWith({
    displayName: ' Lupita ',
    email: 'Lupita@x.mx ',
    password: 'Secreto12',
  })
  // In the dialog and beside the field.
  expect(screen.getAllByText('El correo electrónico ya está en uso.')).toHaveLength(2)
  expect(submit()).toBeEnabled()
})
