import { fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'
import { db } from '../database'
import { type Producto, productos, type Servicio } from '../database/tables'
import { openShop, saveAttribute, saveProducto } from '../database/testing/testShop'
import { AmountField, DialogHost, MainAction, QuantityField, Text, ThemeProvider } from '../ui'
import { useAddProductModalLogic } from './useAddProductModalLogic'

type Options = Parameters<typeof useAddProductModalLogic>[0]

const added = jest.fn()
const onClose = jest.fn()

function Form(options: Pick<Options, 'product' | 'screenType'>) {
  const line = useAddProductModalLogic({
    ...options,
    activeStoreId: 'centro',
    onAddProduct: ({ id }, quantity, price) => added(id, quantity, price),
    onClose,
  })
  return (
    <ThemeProvider>
      <Text>{line.stockDisponible}</Text>
      <QuantityField label="Cantidad" value={line.quantity} onChange={line.setQuantity} min={1} />
      <AmountField label={line.labelText} value={line.price} onChange={line.setPrice} />
      <MainAction label={line.buttonText} onPress={line.handleAdd} />
      <DialogHost />
    </ThemeProvider>
  )
}
const open = (props: ComponentProps<typeof Form>) => render(<Form {...props} />)
const add = (button: string) => fireEvent.press(screen.getByRole('button', { name: button }))
const read = async (id: string) => (await db.select().from(productos)).find((row) => row.id === id)!

let cable: Producto
beforeEach(async () => {
  jest.clearAllMocks()
  await openShop('centro')
  await saveProducto('cable', { precioPublico: 15, precioCompraPromedio: 8.5 })
  await saveProducto('recarga', { precioPublico: 50 })
  await saveAttribute('recarga', 'stock_ilimitado', 'true')
  cable = await read('cable')
})

it.each([
  ['1,500.50', 1500.5],
  ['12,50', 12.5],
  ['0', 0],
  ['', undefined],
  ['-5', undefined],
  ['12 pesos', undefined],
])('reads the price "%s" as %s', async (typed, price) => {
  open({ product: cable })
  fireEvent.changeText(screen.getByLabelText('Precio Unitario'), typed)
  add('Agregar a la Venta')
  if (price !== undefined) return expect(added).toHaveBeenCalledWith('cable', 1, price)
  fireEvent.press(screen.getByText('OK'))
  expect(added).not.toHaveBeenCalled()
  expect(onClose).not.toHaveBeenCalled()
})

it('proposes one piece at the price of the document, for each product anew', async () => {
  const form = open({ product: cable, screenType: 'transferencia' })
  expect(await screen.findByText('0')).toBeTruthy()
  expect(screen.getByLabelText('Precio de Compra')).toHaveDisplayValue('8.50')
  fireEvent.changeText(screen.getByLabelText('Precio de Compra'), '9')
  fireEvent.press(screen.getByLabelText('Uno más'))
  form.rerender(<Form product={null} screenType="transferencia" />)
  form.rerender(<Form product={cable} screenType="transferencia" />)
  add('Agregar a la Transferencia')
  expect(added).toHaveBeenCalledWith('cable', 1, 8.5)
})

it('adds what has no end only to sales', async () => {
  const recarga = await read('recarga')
  const form = open({ product: recarga })
  expect(await screen.findByText('∞')).toBeTruthy()
  expect(onClose).not.toHaveBeenCalled()
  form.rerender(<Form product={recarga} screenType="compra" />)
  expect(
    await screen.findByText('No se puede generar este documento para un producto con stock ilimitado.'),
  ).toBeTruthy()
  expect(onClose).toHaveBeenCalledTimes(1)
  fireEvent.press(screen.getByText('OK'))
  const { parentId, isKit, ...service } = cable
  form.rerender(<Form product={service as Servicio} screenType="compra" />)
  expect(screen.getByText('N/A')).toBeTruthy()
})
