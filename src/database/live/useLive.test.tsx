import { act, renderHook, waitFor } from '@testing-library/react-native'
import { eq } from 'drizzle-orm'
import { StrictMode } from 'react'
import { openNodeDriver } from '../file/nodeDriver'
import { cafe, lineas, openDevice, productos, stock } from '../testing/testDevice'
import { joinReads } from './joinReads'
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

it('joins reads: nothing looks empty that was not read, and all that failed is tried again', async () => {
  const device = await openDevice()
  const disk = openNodeDriver()
  const all = disk.all
  /** Tables that can't be read. */
  let broken = ['lineas', 'stock']
  disk.all = async (sql, params) => {
    if (broken.some((table) => sql.includes(`from "${table}"`))) throw new Error('disk I/O error')
    return all(sql, params)
  }
  jest.spyOn(console, 'error').mockImplementation(() => {})
  await device.open(disk)
  const { result, unmount } = renderHook(() =>
    joinReads({
      productos: useLiveOf(device.live, device.db.select().from(productos)),
      lineas: useLiveOf(device.live, device.db.select().from(lineas)),
      stock: useLiveOf(device.live, device.db.select().from(stock)),
      others: undefined,
    }),
  )
  await waitFor(() => expect(result.current.error?.message).toMatch('disk I/O'))
  expect([result.current.data, device.live.isBehind()]).toEqual([undefined, false])
  broken = []
  await act(() => result.current.retry!())
  expect(result.current).toEqual({ data: { productos: [], lineas: [], stock: [] } })

  // What was read stays while the latest can't be, and comes by itself once it can.
  broken = ['productos']
  await act(() => device.write('add', (tx) => tx.insert(productos).values(cafe)))
  await waitFor(() => expect(device.live.isBehind()).toBe(true))
  expect(result.current.data?.productos).toEqual([])
  broken = []
  await waitFor(() => expect(result.current.data?.productos).toEqual([cafe]), { timeout: 3000 })
  expect([result.current.error, device.live.isBehind()]).toEqual([undefined, false])
  unmount()
  await device.close()
})
