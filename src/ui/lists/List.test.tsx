import { fireEvent, render, screen } from '@testing-library/react-native'
import { Problem } from '../../lib/problems'
import { ThemeProvider } from '../look/theme'
import { List } from './List'
import { Row } from './Row'

const shown = { items: [{ id: '1', nombre: 'Rosa' }] }
const error = new Problem('No queda espacio.')
const broken = new Error('no such column: nombr')

const show = (state: Partial<Parameters<typeof List<{ id: string; nombre: string }>>[0]>) =>
  render(
    <List
      empty={{ icon: 'account', title: 'No hay clientes' }}
      renderItem={({ nombre }) => <Row title={nombre} />}
      {...state}
    />,
    { wrapper: ThemeProvider },
  )

it.each([
  ['being read', { loading: 'Cargando...' }, 'Cargando...'],
  ['unreadable', { error }, 'No queda espacio.'],
  ['unreadable for a reason that means nothing to the user', { error: broken }, /Tus datos siguen guardados/],
  ['empty', { items: [] }, 'No hay clientes'],
  ['there', shown, 'Rosa'],
  ["there, while the latest can't be read", { ...shown, error }, 'Rosa'],
])('tells records that are %s from all others', (_, state, text) => {
  const texts = [/^Cargando/, /espacio/, /siguen guardados/, 'No hay clientes', /más reciente/]
  show(state)
  screen.getByText(text)
  expect(texts.filter((other) => screen.queryByText(other))).toHaveLength(text === 'Rosa' ? 0 : 1)
})

it('offers to read again', () => {
  const onRetry = jest.fn()
  show({ error, onRetry })
  fireEvent.press(screen.getByRole('button', { name: 'Reintentar' }))
  expect(onRetry).toHaveBeenCalledTimes(1)
})
