import { act, render, renderHook, screen } from '@testing-library/react-native'
import { db } from '../../database'
import { type Producto, productos } from '../../database/tables'
import { saveProducto } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import { ThemeProvider } from '../../ui'
import { type } from '../../ui/testPages'
import { ExchangeItems } from './ReturnGoods'
import { useDevolucionLogic } from './useDevolucionLogic'

it('says of goods that are handed out that they have no price, until somebody types one, or that they are free', async () => {
  await openCounter()
  await saveProducto('funda', { precioPublico: 0 })
  const goods: Producto[] = await db.select().from(productos)
  const { result: devolucion } = renderHook(() => useDevolucionLogic())
  act(() => devolucion.current.addExchangeItem(goods.find(({ id }) => id === 'funda')!))
  const { rerender } = render(<ExchangeItems devolucion={devolucion.current} onAdd={() => {}} />, {
    wrapper: ThemeProvider,
  })
  screen.getByText('Sin precio')
  type('Precio de funda', '0')
  rerender(<ExchangeItems devolucion={devolucion.current} onAdd={() => {}} />)
  expect(screen.queryByText('Sin precio')).toBeNull()
})
