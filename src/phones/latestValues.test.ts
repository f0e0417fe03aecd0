import { sql } from 'drizzle-orm'
import { exchange, expectSameRecords, type Phone } from './phones'
import { ahead, openShop } from './shop'

let shop: Awaited<ReturnType<typeof openShop>>
let a: Phone
let b: Phone

beforeAll(async () => {
  shop = await openShop()
  ;[a, b] = shop.phones as [Phone, Phone]
  await a.write('repair', (tx) =>
    tx.insert(a.ordenesServicio).values({
      numeroOrden: 1,
      clienteId: 'olga',
      clienteNombre: 'Olga',
      tipoEquipo: 'Celular',
      modelo: 'A54',
      fallaReportada: 'No enciende',
      costoReparacion: 0,
      abono: 0,
      saldoPendiente: 0,
      estado: 'pendiente',
      diasGarantia: 30,
      fechaIngreso: a.cloudNow(),
      tiendaId: 'centro',
      userId: a.ownerId,
    }),
  )
  await exchange(shop.phones)
})
afterAll(() => shop.close())

const change = ({ write }: Phone, table: string, column: string, value: string | number) =>
  write('change', (tx) =>
    tx.run(sql`update ${sql.identifier(table)} set ${sql.identifier(column)} = ${value}`),
  )

/** Some minutes ago. */
const earlier = (work: () => Promise<unknown>) => ahead(-0.1, work)

const read = async ({ db }: Phone, table: string, columns: string[]) => {
  const names = columns.map((column) => sql.identifier(column))
  return (await db.values(sql`select ${sql.join(names, sql`, `)} from ${sql.identifier(table)}`))[0]
}

it.each([
  ['the price of a product', 'productos', 'precio_publico', 'descripcion'],
  ['the telephone of a customer', 'clientes', 'telefono', 'comentarios'],
  ['the telephone of a repair', 'ordenes_servicio', 'cliente_telefono', 'observaciones'],
])('keeps %s as it was typed last, whichever phone had no network', async (_, table, column, other) => {
  const columns = [column, other]
  await earlier(() => change(b, table, column, 3311))
  await change(b, table, other, 'here')
  await change(a, table, column, 3322)
  await exchange([a])
  await exchange([b, a])
  expect((await read(a, table, columns))!.map(String)).toEqual(['3322', 'here'])
  await expectSameRecords(shop.phones)

  // After the second one the record was changed once more, but not its value.
  await earlier(() => change(a, table, column, 3333))
  await exchange([a])
  await change(b, table, column, 3344)
  await change(a, table, other, 'there')
  await exchange([a])
  await exchange([b, a])
  expect((await read(a, table, columns))!.map(String)).toEqual(['3344', 'there'])
  await expectSameRecords(shop.phones)
})

it('takes no price for later than it was typed, though the date of that phone was ahead', async () => {
  await ahead(48, async () => {
    await change(b, 'productos', 'precio_publico', 41)
    await b.lookAtClock()
  })
  await b.lookAtClock()
  await change(a, 'productos', 'precio_publico', 52)
  await exchange([a])
  await exchange([b, a])
  expect(await read(b, 'productos', ['precio_publico'])).toEqual([52])
})

it('takes no price for earlier than the one it replaces, though the date of that phone was put back', async () => {
  await change(a, 'productos', 'precio_publico', 55)
  await exchange([a, b])
  await ahead(-24, () => change(b, 'productos', 'precio_publico', 56))
  await change(a, 'productos', 'descripcion', 'molido')
  await exchange([a])
  await exchange([b, a])
  expect(await read(a, 'productos', ['precio_publico'])).toEqual([56])
})

it('sends no old price over one that was typed while this phone was reading the cloud', async () => {
  await change(b, 'productos', 'precio_publico', 61)
  const { takeChanges } = b.database
  jest.spyOn(b.database, 'takeChanges').mockImplementationOnce(async (limits) => {
    await change(a, 'productos', 'precio_publico', 72)
    await exchange([a])
    return takeChanges(limits)
  })
  // Some minutes later.
  await ahead(0.1, () => exchange([b, a]))
  expect(await read(b, 'productos', ['precio_publico'])).toEqual([72])
})
