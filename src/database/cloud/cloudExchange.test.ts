import { eq } from 'drizzle-orm'
import type { Database } from '../file/createDatabase'
import { cafe, openDevice, productos, stock } from '../testing/testDevice'

let device: Database
beforeEach(async () => {
  device = await openDevice()
})
afterEach(() => device.close())

const inCloud = { id: 'cafe', nombre: 'Café', precio_publico: 45.5, notas: null, is_kit: false }
const add = () => device.write('add', (tx) => tx.insert(productos).values(cafe))
const change = (values: Partial<typeof productos.$inferInsert>) =>
  device.write('change', (tx) => tx.update(productos).set(values).where(eq(productos.id, 'cafe')))
const remove = () => device.write('remove', (tx) => tx.delete(productos).where(eq(productos.id, 'cafe')))
const stored = () => device.db.select().from(productos)
/** Sends all that waits. */
async function push() {
  const { batch, changes } = await device.takeChanges()
  await device.settleChanges(batch, 'arrived')
  return changes
}

it('hands over new records whole, and changed ones with their columns', async () => {
  await add()
  await change({ precioPublico: 50 })
  await device.write('stock', (tx) => tx.insert(stock).values({ cantidad: 1 }))
  const row = { ...inCloud, precio_publico: 50 }
  expect(await push()).toEqual([{ table: 'productos', id: 'cafe', columns: 'all', row }])

  await change({ notas: 'molido' })
  await change({ notas: 'molido', isKit: true })
  expect(await device.pendingCount()).toBe(1)
  expect(await push()).toEqual([
    {
      table: 'productos',
      id: 'cafe',
      columns: ['notas', 'is_kit'],
      row: { ...row, notas: 'molido', is_kit: true },
    },
  ])
  expect(await push()).toEqual([])
})

describe('a deleted record', () => {
  const deletion = [{ table: 'productos', id: 'cafe', columns: 'deleted' }]

  it('leaves no trace when it never left the device', async () => {
    await add()
    await change({ notas: 'molido' })
    await remove()
    expect(await device.pendingCount()).toBe(0)
  })

  it.each([
    ['was sent', () => push()],
    ['was handed over, without an answer', () => device.takeChanges()],
  ])('is sent as deleted when it %s', async (_, leave) => {
    await add()
    await leave()
    await remove()
    expect(await push()).toEqual(deletion)
  })

  it('is sent as deleted when it came from the cloud', async () => {
    await device.receive({ productos: [inCloud] })
    await change({ notas: 'molido' })
    await remove()
    expect(await push()).toEqual(deletion)
  })
})

it('keeps what changes during a push for the next one', async () => {
  await add()
  const { batch } = await device.takeChanges()
  await change({ precioPublico: 50 })
  await device.settleChanges(batch, 'arrived')
  expect(await push()).toMatchObject([{ columns: ['precio_publico'], row: { precio_publico: 50 } }])
})

it('does not send back what it received, and writes nothing that it has already', async () => {
  let writes = 0
  device.onWrite([productos], () => writes++)
  await device.receive({ productos: [inCloud] })
  await device.receive({ productos: [inCloud] })
  expect([writes, await device.pendingCount()]).toEqual([1, 0])
  expect(await stored()).toEqual([cafe])
})

it('keeps both changes when two devices changed different columns of one record', async () => {
  const other = await openDevice()
  const exchange = async (from: Database, to: Database) => {
    const { batch, changes } = await from.takeChanges()
    await to.receive({ productos: changes.map(({ row }) => row!) })
    await from.settleChanges(batch, 'arrived')
  }
  await add()
  await exchange(device, other)
  await change({ precioPublico: 50 })
  await other.write('change', (tx) => tx.update(productos).set({ notas: 'molido' }))
  await exchange(other, device)
  await exchange(device, other)
  const merged = [{ ...cafe, precioPublico: 50, notas: 'molido' }]
  expect([await stored(), await other.db.select().from(productos)]).toEqual([merged, merged])
  await other.close()
})

it('lets neither a pull bring back what was deleted here, nor a change here what was deleted there', async () => {
  await device.receive({ productos: [inCloud, { ...inCloud, id: 'te' }] })
  await remove()
  await device.write('change', (tx) => tx.update(productos).set({ notas: 'verde' }))
  await device.receive({ productos: [inCloud] }, { productos: ['te'] })
  expect(await stored()).toEqual([])
  expect(await push()).toEqual([{ table: 'productos', id: 'cafe', columns: 'deleted' }])
})

it.each([
  ['what both have added', ['a', 'b'], ['a', 'b', 'here'], ['a', 'b', 'there'], ['a', 'b', 'there', 'here']],
  ['nothing that one has taken out', ['a', 'b', 'c'], ['b', 'c', 'here'], ['a', 'b'], ['b', 'here']],
  ['all, where that is what an empty list means', ['a'], [], ['a', 'there'], []],
])('joins lists that two devices have changed: %s', async (_, before, here, there, joined) => {
  const received = (notas: string[]) => ({ productos: [{ ...inCloud, notas: JSON.stringify(notas) }] })
  await device.receive(received(before))
  await change({ notas: JSON.stringify([...here, 'mistake']) })
  await change({ notas: JSON.stringify(here) })
  await device.receive(received(there))
  expect(JSON.parse((await stored())[0]!.notas!)).toEqual(joined)
  // It is still to be sent.
  expect(await push()).toMatchObject([{ columns: ['notas'], row: { notas: JSON.stringify(joined) } }])
})

it('leaves out of a joined list what is taken out of it, though the cloud tells once more what it held', async () => {
  const received = (notas: string[]) => ({ productos: [{ ...inCloud, notas: JSON.stringify(notas) }] })
  await device.receive(received(['a']))
  await change({ notas: '["a","here"]' })
  await device.receive(received(['a', 'there']))
  await change({ notas: '["a","here"]' })
  await device.receive(received(['a', 'there']))
  expect((await stored())[0]!.notas).toBe('["a","here"]')
})

const HOUR = 3_600_000
it.each([
  ['typed later, and arrived before it', 50, { value: 50, at: HOUR }, 50],
  ['typed earlier, in a record that was changed since', 50, { value: 50, at: -HOUR }, 38],
  ['changed since by an older version of the app', 50, { value: 45.5, at: -HOUR }, 50],
  ['as it was, in a record that was changed since', 45.5, undefined, 38],
  ['none, as before, in a record that was changed since', undefined, undefined, 38],
])('lets a typed price stand unless the cloud has a later one: %s', async (_, price, typed, stands) => {
  await device.receive({ productos: [{ ...inCloud, precio_publico: typed ? 45.5 : price }] })
  await change({ precioPublico: 37, notas: 'molido' })
  await change({ precioPublico: 38, notas: 'fino' })
  const now = Date.now()
  const record = { ...inCloud, precio_publico: price, last_modified_at: now + 2 * HOUR }
  await device.receive({
    productos: [{ ...record, typed: typed && { precio_publico: { ...typed, at: now + typed.at } } }],
  })
  expect(await stored()).toMatchObject([{ precioPublico: stands, notas: 'fino' }])
  const columns = ['notas', ...(stands === 38 ? ['precio_publico'] : [])]
  expect((await push()).map((sent) => [...sent.columns].sort())).toEqual([columns])
})

it('takes odd records as far as they go', async () => {
  await device.receive({
    productos: [
      { id: 'a' },
      { id: 'b', nombre: 7, precio_publico: '12', notas: {}, is_kit: 'yes', invented: 1 },
      { id: 'c', nombre: null, precio_publico: Number.NaN, is_kit: 1 },
      // As a time no page could show it.
      { id: 'd', precio_publico: 9e15 },
      { nombre: 'without id' },
      { id: 'x'.repeat(1400), nombre: 'whose id leaves no room for those that derive from it' },
      null as never,
    ],
    unknown: [{ id: 'x' }],
  })
  const empty = { nombre: '', precioPublico: 0, notas: null, isKit: null }
  expect(await stored()).toEqual([
    { id: 'a', ...empty },
    { id: 'b', ...empty },
    { id: 'c', ...empty, isKit: true },
    { id: 'd', ...empty },
  ])
})
