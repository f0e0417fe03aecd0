import { act, renderHook, waitFor } from '@testing-library/react-native'
import { database, db, write } from '../'
import { DocumentType, stockPorTienda } from '../tables'
import { openShop, saveMovimiento, saveProducto } from '../testing/testShop'
import { useProductStock } from './useProductStock'

it('computes the stock that the cache lacks, then follows the cache', async () => {
  await openShop('centro')
  await saveProducto('taza')
  await saveMovimiento(
    { tipoMovimiento: DocumentType.comprobacion },
    { productoId: 'taza', cantidad: 7 },
    { productoId: 'sin registro', cantidad: 3 },
  )
  const shown = renderHook(({ id, tienda }: { id: string; tienda?: string }) => useProductStock(id, tienda), {
    initialProps: { id: 'taza', tienda: 'centro' },
  })
  expect(shown.result.current).toEqual({ isLoading: true, isIlimitado: false })
  await waitFor(() =>
    expect(shown.result.current).toEqual({ stock: 7, isLoading: false, isIlimitado: false }),
  )
  await waitFor(async () => expect(await db.$count(stockPorTienda)).toBe(1))

  await act(() => write('test', (tx) => tx.update(stockPorTienda).set({ stockActual: 999999 })))
  await waitFor(() => expect(shown.result.current).toMatchObject({ stock: 999999, isIlimitado: true }))

  shown.rerender({ id: 'sin registro', tienda: 'centro' })
  expect(shown.result.current).toMatchObject({ isLoading: true })
  await waitFor(() => expect(shown.result.current).toMatchObject({ stock: 3, isLoading: false }))

  shown.rerender({ id: 'taza' })
  expect(shown.result.current).toEqual({ isLoading: false, isIlimitado: false })
  shown.unmount()
  await database.close()
})
