import { fireEvent, render, screen } from '@testing-library/react-native'
import { confirm, useDialogs } from './dialogs'
import { Row } from './Row'
import { ThemeProvider } from './theme'

it('asks once, however often it is tapped', () => {
  const ask = () => confirm('Cerrar Sesión', undefined, { action: 'Confirmar' })
  render(<Row title="Cerrar Sesión" onPress={ask} />, { wrapper: ThemeProvider })
  const row = screen.getByRole('button')
  fireEvent.press(row)
  fireEvent.press(row)
  expect(useDialogs.getState().queue).toHaveLength(1)
})
