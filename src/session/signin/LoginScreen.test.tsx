import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { DialogHost, ThemeProvider } from '../../ui'
import { sendPasswordReset, signInWithEmail } from './accounts'
import { signInWithGoogle } from './googleAuthService'
import { LoginScreen } from './LoginScreen'

jest.mock('./accounts', () => ({ signInWithEmail: jest.fn(), sendPasswordReset: jest.fn() }))
jest.mock('./googleAuthService', () => ({ signInWithGoogle: jest.fn() }))

const button = (name: string) => screen.getByRole('button', { name })
const press = (name: string) => act(async () => void fireEvent.press(button(name)))
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
/** What the dialog says. */
const told = async (title: string, message: string | RegExp) => {
  expect(screen.getByRole('heading', { name: title })).toBeOnTheScreen()
  expect(screen.getAllByText(message).length).toBeGreaterThan(0)
  await press('OK')
}

// Paper's fields show their placeholder a moment later.
jest.useFakeTimers()

beforeEach(() => {
  jest.clearAllMocks()
  render(
    <ThemeProvider>
      <LoginScreen />
      <DialogHost />
    </ThemeProvider>,
  )
})

const openForm = () => press('O inicia sesión con correo y contraseña')

it('offers Google first, and the form on demand', async () => {
  expect(screen.queryByLabelText('Contraseña')).toBeNull()
  expect(screen.queryByText('Regístrate')).toBeNull()
  await openForm()
  expect(screen.getByText('Regístrate')).toBeOnTheScreen()
})

it('asks for what is missing, and takes a password of spaces as it is', async () => {
  await openForm()
  type('Correo o Usuario', ' Lupita')
  await press('Iniciar Sesión')
  await told('Error', 'Por favor, ingresa email y contraseña.')
  expect(signInWithEmail).not.toHaveBeenCalled()

  type('Contraseña', '  ')
  await press('Iniciar Sesión')
  expect(signInWithEmail).toHaveBeenCalledWith(' Lupita', '  ')
})

it.each([
  ['auth/wrong-password', 'Contraseña incorrecta.'],
  ['auth/invalid-credential', 'Credenciales inválidas.'],
])('keeps the typing after %s, with the reason beside the password', async (code, text) => {
  jest.mocked(signInWithEmail).mockRejectedValue({ code })
  await openForm()
  type('Correo o Usuario', 'lupita@x.mx')
  type('Contraseña', 'nada')
  await press('Iniciar Sesión')
  await told('Error al iniciar sesión', text)
  expect(screen.getByText(text)).toBeOnTheScreen()
  expect(screen.getByLabelText('Contraseña')).toHaveProp('value', 'nada')
  type('Contraseña', 'nada2')
  expect(screen.queryByText(text)).toBeNull()
})

it('signs in once, however often the user taps, and not with Google meanwhile', async () => {
  let finish = () => {}
  jest.mocked(signInWithEmail).mockReturnValue(
    new Promise((resolve) => {
      finish = resolve
    }),
  )
  await openForm()
  type('Correo o Usuario', 'lupita@x.mx')
  type('Contraseña', 'Secreto12')
  fireEvent.press(button('Iniciar Sesión'))
  fireEvent(screen.getByLabelText('Contraseña'), 'submitEditing')
  await press('Continuar con Google')
  expect(signInWithEmail).toHaveBeenCalledTimes(1)
  expect(signInWithGoogle).not.toHaveBeenCalled()
  await act(async () => finish())
  expect(button('Iniciar Sesión')).toBeEnabled()
})

it('is silent when the user gives up at Google, and repeats only what was written for him', async () => {
  jest.mocked(signInWithGoogle).mockResolvedValueOnce(null)
  await press('Continuar con Google')
  expect(screen.queryByText('Error con Google')).toBeNull()

  const ours = 'Google Play Services no está disponible en este dispositivo.'
  jest.mocked(signInWithGoogle).mockRejectedValueOnce(new Error(ours))
  await press('Continuar con Google')
  await told('Error con Google', ours)

  jest.spyOn(console, 'warn').mockImplementationOnce(() => {})
  const theirs = Object.assign(new Error('DEVELOPER_ERROR'), { code: '10' })
  jest.mocked(signInWithGoogle).mockRejectedValueOnce(theirs)
  await press('Continuar con Google')
  await told('Error con Google', 'No se pudo iniciar sesión con Google. Por favor, intenta de nuevo.')
})

it('sends the link for a new password to the address that was typed already', async () => {
  await openForm()
  type('Correo o Usuario', ' lupita@x.mx ')
  await press('¿Olvidaste tu contraseña?')
  const field = 'Correo electrónico'
  expect(screen.getByLabelText(field)).toHaveProp('value', 'lupita@x.mx')

  type(field, '  ')
  await press('ENVIAR ENLACE')
  await told('Correo requerido', 'Por favor, ingresa tu dirección de correo electrónico.')
  expect(sendPasswordReset).not.toHaveBeenCalled()

  type(field, 'lupita@x.mx')
  await press('ENVIAR ENLACE')
  expect(sendPasswordReset).toHaveBeenCalledWith('lupita@x.mx')
  await told('Enlace enviado', /a lupita@x\.mx\. Revisa/)
})
