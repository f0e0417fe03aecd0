import { fireEvent, render, screen } from '@testing-library/react-native'
import { ThemeProvider } from '../look/theme'
import { confirm, useDialogs } from '../windows/dialogs'
import { Row } from './Row'

it('asks once, however often it is tapped', () => {
  const ask = () => confirm('Cerrar Sesión', undefined, { action: 'Confirmar' })
  render(<Row title="Cerrar Sesión" onPress={ask} />, { wrapper: ThemeProvider })
  const row = screen.getByRole('button')
  fireEvent.press(row)
  fireEvent.press(row)
  expect(useDialogs.getState().queue).toHaveLength(1)
})
