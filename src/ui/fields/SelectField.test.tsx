import { fireEvent, render, screen } from '@testing-library/react-native'
import { ThemeProvider } from '../look/theme'
import { SelectField } from './SelectField'

const labels = ['Papelería', ...Array.from({ length: 12 }, (_, index) => `Giro ${index}`)]
const options = labels.map((label) => ({ value: label, label }))

it('finds an option without its accents, and with the blank that keyboards add', () => {
  const onChange = jest.fn()
  render(<SelectField label="Giro" options={options} onChange={onChange} />, { wrapper: ThemeProvider })
  fireEvent.press(screen.getByRole('combobox'))
  fireEvent.changeText(screen.getByLabelText('Buscar...'), 'papeleria ')
  expect(screen.queryByText('Giro 1')).toBeNull()
  fireEvent.press(screen.getByText('Papelería'))
  expect(onChange).toHaveBeenCalledWith('Papelería')
})
