import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { Modal } from 'react-native'
import { pause } from '../../lib/slices'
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

it('keeps the page below from the second tap of a double tap that has closed it', async () => {
  const pay = jest.fn()
  const sale = (isOpen: boolean) => (
    <>
      <MainAction label="Cobrar" onPress={pay} />
      <Sheet
        visible={isOpen}
        title="Notas"
        onClose={jest.fn()}
        action={<MainAction label="Aceptar" onPress={() => screen.rerender(sale(false))} />}
      />
    </>
  )
  render(sale(true), { wrapper: ThemeProvider })
  const tap = (name: string) =>
    fireEvent.press(screen.getByRole('button', { name }), { nativeEvent: { pageX: 180, pageY: 690 } })
  tap('Aceptar')
  await waitFor(() => expect(screen.queryByText('Notas')).toBeNull())
  tap('Cobrar')
  expect(pay).not.toHaveBeenCalled()
  await act(() => pause(350))
  tap('Cobrar')
  expect(pay).toHaveBeenCalledTimes(1)
})

it('stays open at the second tap of a double tap that has opened it', () => {
  const onClose = jest.fn()
  const page = (isOpen: boolean) => (
    <>
      <MainAction label="Hacer Corte de Caja" onPress={() => screen.rerender(page(true))} />
      <Sheet visible={isOpen} title="Corte de Caja" onClose={onClose} />
    </>
  )
  render(page(false), { wrapper: ThemeProvider })
  const place = { nativeEvent: { pageX: 180, pageY: 300 } }
  fireEvent.press(screen.getByRole('button', { name: 'Hacer Corte de Caja' }), place)
  fireEvent.press(screen.getByTestId('sheet-shade', { includeHiddenElements: true }), place)
  expect(onClose).not.toHaveBeenCalled()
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
