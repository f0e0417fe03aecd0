import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { Modal } from 'react-native'
import { ThemeProvider } from '../look/theme'
import { MainAction } from '../parts/buttons'
import { Text } from '../parts/Text'
import { Sheet } from './Sheet'

const ways = {
  back: () => fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose'),
  beside: () => fireEvent.press(screen.getByTestId('sheet-shade', { includeHiddenElements: true })),
  button: () => fireEvent.press(screen.getByRole('button', { name: 'Cerrar' })),
}

it.each([
  ['at rest', {}, ['back', 'beside', 'button']],
  ['with typed text', { dirty: true }, ['button']],
  ['while saving', { busy: true }, []],
] as const)('%s closes by %p', (_, props, expected) => {
  const onClose = jest.fn()
  render(<Sheet visible title="Nueva Sucursal" onClose={onClose} {...props} />, { wrapper: ThemeProvider })
  const closing = (Object.keys(ways) as (keyof typeof ways)[]).filter((way) => {
    onClose.mockClear()
    ways[way]()
    return onClose.mock.calls.length === 1
  })
  expect(closing).toEqual(expected)
})

it('keeps its content until it has slid away', async () => {
  const sheet = (name?: string) => (
    <Sheet visible={!!name} title="Sucursal" onClose={jest.fn()}>
      <Text>{name}</Text>
    </Sheet>
  )
  render(sheet('Centro'), { wrapper: ThemeProvider })
  screen.rerender(sheet())
  expect(screen.getByText('Centro')).toBeOnTheScreen()
  await waitFor(() => expect(screen.queryByText('Centro')).toBeNull())
})

it('takes no late taps while it slides away', () => {
  const save = jest.fn()
  const sheet = (visible: boolean) => (
    <Sheet
      visible={visible}
      title="Sucursal"
      onClose={jest.fn()}
      action={<MainAction label="Guardar" onPress={save} />}
    />
  )
  render(sheet(true), { wrapper: ThemeProvider })
  screen.rerender(sheet(false))
  fireEvent.press(screen.getByRole('button', { name: 'Guardar' }))
  expect(save).not.toHaveBeenCalled()
})

it('saves once, however often the button is tapped', async () => {
  let finish = () => {}
  const save = jest.fn(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve
      }),
  )
  render(<MainAction label="Guardar" onPress={save} />, { wrapper: ThemeProvider })
  const button = screen.getByRole('button', { name: 'Guardar' })
  fireEvent.press(button)
  fireEvent.press(button)
  expect(save).toHaveBeenCalledTimes(1)
  expect(button).toBeBusy()
  finish()
  await waitFor(() => expect(button).not.toBeBusy())
})
