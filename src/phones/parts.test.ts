import { exchange, expectSameRecords, type Phone } from './phones'
import { openShop, readShop, typeStock } from './shop'

let shop: Awaited<ReturnType<typeof openShop>>
let a: Phone
let b: Phone

beforeAll(async () => {
  shop = await openShop()
  ;[a, b] = shop.phones as [Phone, Phone]
})
afterAll(() => shop.close())

// For the phones and the cloud alike.
const { now } = Date
let later = 0
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => now() + later))

/** Two pieces of each were taken off the shelf for a repair some minutes ago. */
async function useParts(id: string, goods: string[]) {
  const device = { clienteNombre: 'Hugo', tipoEquipo: 'Bicicleta', modelo: 'Benotto', fallaReportada: '' }
  const order = {
    ...device,
    id,
    userId: a.ownerId,
    numeroOrden: 1,
    tiendaId: 'centro',
    estado: 'listo',
  } as const
  const facts = {
    costoReparacion: 500,
    saldoPendiente: 500,
    abono: 0,
    diasGarantia: 0,
    fechaIngreso: a.cloudNow(),
  }
  await a.write('orden', (tx) => tx.insert(a.ordenesServicio).values({ ...order, ...facts }))
  const products = await Promise.all(goods.map(async (good) => (await a.loadItem(good))!.item as never))
  for (const _ of ['one', 'two']) await a.addRefacciones(id, products)
  await exchange(shop.phones)
  later += 10 * 60_000
}

const expectStock = async (stock: object) => {
  await exchange(shop.phones)
  await expectSameRecords(shop.phones)
  for (const phone of shop.phones) expect((await readShop(phone)).stock).toMatchObject(stock)
}

it('puts the parts back once that two phones put back as they cancel one repair', async () => {
  await useParts('uno', ['cafe', 'taza'])
  await typeStock(a, 'cafe', 50)
  await exchange(shop.phones)
  for (const phone of shop.phones) {
    const refund = { reembolso: 0, metodoReembolso: 'Efectivo', descontarDeCaja: false }
    await phone.confirmarCancelacion('uno', { ...refund, motivo: '', sinUsar: ['cafe', 'taza'] })
  }
  await expectStock({ cafe: 52, taza: 100 })
})

it('puts a part back on the shelf that another phone has counted meanwhile', async () => {
  await useParts('dos', ['filtro'])
  await typeStock(b, 'filtro', 50)
  const line = (await a.db.select().from(a.movimientoProductos)).find(
    ({ productoId, precioUnitario }) => productoId === 'filtro' && precioUnitario > 0,
  )
  await a.changeRefaccion(line!.id, -1)
  await expectStock({ filtro: 51 })
  // Both take the last one out.
  for (const phone of shop.phones) await phone.removeRefaccion(line!.id)
  await expectStock({ filtro: 52 })
})
