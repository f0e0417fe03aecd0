import { act, renderHook, waitFor } from '@testing-library/react-native'
import { eq } from 'drizzle-orm'
import { StrictMode } from 'react'
import { cafe, openDevice, productos } from './testDevice'
import { useLiveOf } from './useLive'

it('follows its query, its parameters and the records, and has nothing without a query', async () => {
  const device = await openDevice()
  await device.write('add', (tx) => tx.insert(productos).values([cafe, { ...cafe, id: 'te', nombre: 'Té' }]))
  let renders = 0
  const byId = (id: string) =>
    device.db.select({ nombre: productos.nombre }).from(productos).where(eq(productos.id, id))
  const { result, rerender, unmount } = renderHook(
    ({ id }: { id?: string }) => {
      renders++
      return useLiveOf(device.live, id ? byId(id) : undefined)
    },
    { initialProps: { id: 'cafe' } as { id?: string }, wrapper: StrictMode },
  )
  expect(result.current).toEqual({})
  await waitFor(() => expect(result.current.data).toEqual([{ nombre: 'Café' }]))
  await act(() =>
    device.write('change', (tx) =>
      tx.update(productos).set({ nombre: 'Café molido' }).where(eq(productos.id, 'cafe')),
    ),
  )
  await waitFor(() => expect(result.current.data).toEqual([{ nombre: 'Café molido' }]))

  rerender({ id: 'te' })
  expect(result.current.data).toBeUndefined()
  await waitFor(() => expect(result.current.data).toEqual([{ nombre: 'Té' }]))
  rerender({})
  expect(result.current).toEqual({})
  expect(renders).toBeLessThan(20)
  unmount()
  await device.close()
})

it('keeps the last result while another query is read, if asked to', async () => {
  const device = await openDevice()
  await device.write('add', (tx) => tx.insert(productos).values([cafe, { ...cafe, id: 'te', nombre: 'Té' }]))
  const byId = (id: string) =>
    device.db.select({ nombre: productos.nombre }).from(productos).where(eq(productos.id, id))
  const { result, rerender } = renderHook(
    ({ id }: { id?: string }) => useLiveOf(device.live, id ? byId(id) : undefined, { keep: true }),
    { initialProps: { id: 'cafe' } as { id?: string } },
  )
  await waitFor(() => expect(result.current.data).toEqual([{ nombre: 'Café' }]))
  rerender({ id: 'te' })
  expect(result.current.data).toEqual([{ nombre: 'Café' }])
  await waitFor(() => expect(result.current.data).toEqual([{ nombre: 'Té' }]))
  rerender({ id: 'nada' })
  await waitFor(() => expect(result.current.data).toEqual([]))
  rerender({})
  expect(result.current).toEqual({})
  await device.close()
})
