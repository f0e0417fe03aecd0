import { exchange, expectSameRecords, type Phone } from './phones'
import { documentOf, editSale, openShop, readShop, remove, sell } from './shop'

let shop: Awaited<ReturnType<typeof openShop>>
let a: Phone
let b: Phone

beforeAll(async () => {
  shop = await openShop()
  ;[a, b] = shop.phones as [Phone, Phone]
})
afterAll(() => shop.close())

const cash = { metodoPago: 'contado', paymentInstrument: 'efectivo' } as const
const card = { ...cash, paymentInstrument: 'tarjeta' } as const
const credit = { metodoPago: 'credito', selectedCliente: 'olga' } as const
const layaway = { ...credit, metodoPago: 'apartado' } as const

type Work = (phone: Phone, id: string) => Promise<unknown>
const edit =
  (more: object, goods = {}): Work =>
  (phone, id) =>
    editSale(phone, id, goods, more)
const payAndRemove: Work = async (phone, id) => {
  await phone.createAbono(id, { monto: 50, metodoPago: 'efectivo' })
  await remove(phone, id)
}

/** What two phones do at once with a sale of two coffees, 150.00, and what remains of it. */
const cases: [sale: object, here: Work, there: Work, left: string][] = [
  [credit, edit(cash), remove, 'efectivo 150'],
  [credit, edit(cash), payAndRemove, 'credito 150, paid 200'],
  [credit, edit({ comments: 'Para Olga' }), remove, 'deleted'],
  [cash, edit(card), remove, 'deleted'],
  [cash, edit(credit), remove, 'credito 150, paid 0'],
  [credit, edit(cash), edit({ comments: 'Para Olga' }), 'efectivo 150'],
  [layaway, edit(cash), edit({}, { cafe: 3 }), 'apartado 225, paid 150'],
  [credit, edit(cash), edit({}, { cafe: 1 }), 'credito 75, paid 150'],
  [credit, edit(cash, { cafe: 3 }), edit({}, { taza: 1 }), 'credito 255, paid 225'],
  [cash, edit(credit), edit({}, { cafe: 3 }), 'credito 225, paid 75'],
]

it.each([
  ['first', () => [a, b]],
  ['last', () => [b, a]],
] as const)(
  'keeps what was really paid for a sale that another phone changes or deletes, and sends it %s',
  async (_, inTurn) => {
    const before = await readShop(a)
    const ids: string[] = []
    for (const [sale] of cases) ids.push((await sell(a, { cafe: 2 }, sale)).id)
    await exchange(shop.phones)
    for (const [index, [, here, there]] of cases.entries()) {
      await here(a, ids[index]!)
      await there(b, ids[index]!)
    }
    await exchange(inTurn())
    await expectSameRecords(shop.phones)
    const plans = new Map((await b.queryPlans({})).map((plan) => [plan.id, plan]))
    const left = ids.map(async (id) => {
      const { isDeleted, metodoPago, costoTotal } = await documentOf(b, id)
      const plan = plans.get(id)
      return isDeleted ? 'deleted' : `${metodoPago} ${costoTotal}${plan ? `, paid ${plan.paid}` : ''}`
    })
    expect(await Promise.all(left)).toEqual(cases.map(([, , , expected]) => expected))
    expect((await readShop(b)).cash - before.cash).toBe(150 + 200 + 150 + 150 + 150 + 225 + 75)
  },
)
