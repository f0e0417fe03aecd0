import { exchange, expectSameRecords, type Phone } from './phones'
import { documentOf, openShop, readShop, sell, typeStock } from './shop'

const HOUR = 3_600_000

let shop: Awaited<ReturnType<typeof openShop>>
let a: Phone
let b: Phone

beforeAll(async () => {
  shop = await openShop()
  ;[a, b] = shop.phones as [Phone, Phone]
})
afterAll(() => shop.close())

/** Does some work on a phone whose clock was set ahead since its last synchronisation. */
async function ahead(hours: number, work: () => Promise<unknown>) {
  const now = Date.now
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + hours * HOUR)
  await work().finally(() => clock.mockRestore())
}

it('dates by the cloud what a phone has made while its date was ahead', async () => {
  const { id } = await sell(a, { taza: 1 }, { metodoPago: 'credito', selectedCliente: 'olga' })
  await exchange(shop.phones)
  const before = await readShop(a)
  const picked = Date.now() + 29 * 24 * HOUR
  await typeStock(b, 'filtro', 70)
  await ahead(1, () => sell(b, { filtro: 20 }))
  await ahead(30 * 24, async () => {
    await typeStock(b, 'cafe', 50)
    await sell(b, { cafe: 2 })
    // Yesterday by the wrong date of that phone.
    await b.createAbono(id, { monto: 30, metodoPago: 'efectivo', fecha: picked })
  })
  await exchange(shop.phones)
  await sell(a, { cafe: 5 })
  await exchange(shop.phones)
  await expectSameRecords(shop.phones)
  const { stock, cash } = await readShop(b)
  expect([stock.filtro, stock.cafe, cash]).toEqual([50, 43, before.cash + 20 * 45.5 + 7 * 75])
  const [abono] = await b.db.select().from(b.abonos)
  expect(Math.abs(abono!.fecha - (picked - 30 * 24 * HOUR))).toBeLessThan(HOUR)
  expect((await documentOf(a, id)).fechaEdicion).toBeLessThan(Date.now() + HOUR)
})

it('takes no moment for earlier than the last synchronisation, though the date was put back since', async () => {
  await typeStock(b, 'taza', 60)
  await exchange(shop.phones)
  const before = await readShop(a)
  await ahead(-24, async () => {
    await sell(b, { taza: 5 })
    await typeStock(b, 'filtro', 30)
  })
  await exchange(shop.phones)
  expect(await readShop(a)).toEqual({
    stock: { ...before.stock, taza: 55, filtro: 30 },
    cash: before.cash + 5 * 30,
  })
})

it('leaves the start of a shift where it was, when its cut was made while the date was ahead', async () => {
  const cut = async () =>
    b.hacerCorte(await b.contarCaja(), { contadoEfectivo: 0, montoRetirado: 0, comentarios: '' })
  await cut()
  await exchange(shop.phones)
  await sell(b, { taza: 1 })
  await ahead(2, cut)
  await exchange(shop.phones)
  const [first, second] = await a.db.select().from(a.cortesHistoricos).orderBy(a.cortesHistoricos.fechaCorte)
  expect(second!.fechaCorte).toBeLessThan(Date.now() + HOUR)
  // The second shift begins with the first cut. Any other start would say that a cut between them has arrived late.
  expect(second!.createdAt).toBeCloseTo(first!.fechaCorte, 2)
})
