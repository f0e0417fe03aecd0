import { db } from '../../database'
import { promocionesConfig } from '../../database/tables'
import { openShop } from '../../database/testing/testShop'
import { readPromotionsFor } from '../../inventory/clasificacion/classQueries'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { signIn } from '../../session/testCounter'
import { queryPromociones } from './promocionesQueries'
import { createPromocion, deletePromocion, updatePromocion } from './promocionesService'
import { newPromocion, type PromocionFields, toFields } from './promocionFields'
import { generateRuleSummary } from './ruleSummary'

const start = new Date(2026, 2, 1).getTime()
const blank = newPromocion(start)

beforeEach(async () => {
  await openShop('centro')
  useDatabaseSelectionStore.setState({ selectedOwnerId: 'ana' })
  signIn('ana')
})

it('stores a rule as the till reads it, and changes only what was changed', async () => {
  const id = await createPromocion({ ...blank, name: ' 2x1 ', condQty: undefined, areClientsChosen: true })
  const [rule] = await db.select().from(promocionesConfig)
  expect(rule).toMatchObject({
    id,
    name: '2x1',
    userId: 'ana',
    condQty: 1,
    condTargetsStr: '[]',
    startDate: start,
    endDate: null,
    specificClientIdsStr: '["_temp_placeholder_"]',
    limitPriceList: false,
  })
  expect(toFields(rule!)).toMatchObject({ areClientsChosen: true, clienteIds: [] })

  await updatePromocion(rule!, { clienteIds: ['olga'] })
  // This form was opened before.
  await updatePromocion(rule!, { name: '3x2', condTargets: ['cafe'] })
  const [edited] = await queryPromociones('ana')
  expect(edited).toEqual({
    ...rule,
    name: '3x2',
    condTargetsStr: '["cafe"]',
    specificClientIdsStr: '["olga"]',
  })
  // The question before something is deleted names the promotions for it.
  expect([await readPromotionsFor('ana', 'cafe'), await readPromotionsFor('ana', 'caf')]).toEqual([
    ['3x2'],
    [],
  ])
  await deletePromocion(id)
  expect(await queryPromociones('ana')).toEqual([])
})

it('pays nobody for taking goods', async () => {
  const rule = { ...blank, rewardBenefit: 'percentage' as const }
  for (const rewardValue of [100.5, -1, Number.NaN]) {
    await expect(createPromocion({ ...rule, rewardValue })).rejects.toThrow('de 0 a 100')
  }
  await createPromocion({ ...rule, rewardValue: 100 })
})

const names = new Map([
  ...['A', 'B', 'C', 'D', 'E'].map((name) => [name.toLowerCase(), name] as const),
  ['gone', ''],
])
const five = ['a', 'b', 'c', 'd', 'e']

it.each<[Partial<PromocionFields>, string]>([
  [{}, 'Si compras 1 cualquier producto(s), obtienes 1 cualquier producto(s) gratis'],
  // What the counter does: while no reward is chosen, it is one of the goods of the condition, whatever its kind.
  [
    { condQty: 2, condTargets: five, rewardBenefit: 'percentage', rewardValue: 12.5, rewardType: 'brand' },
    'Si compras 2 A, B, C y 2 más, obtienes 12.5% de descuento en 1 A, B, C y 2 más',
  ],
  [
    { condType: 'category', condTargets: ['gone'] },
    'Si compras 1 de una categoría eliminada, obtienes 1 de una categoría eliminada gratis',
  ],
  [{ condTargets: ['a'] }, 'Si compras 1 A, obtienes 1 A gratis'],
  // While only a "." is typed.
  [
    { condTargets: ['a'], rewardBenefit: 'percentage', rewardValue: Number.NaN },
    'Si compras 1 A, obtienes 0% de descuento en 1 A',
  ],
  [
    { limitToRegisteredClients: true, clienteIds: ['gone'], limitDaysOfWeek: true, daysOfWeek: [1, 5] },
    'Si compras 1 cualquier producto(s), obtienes 1 cualquier producto(s) gratis para clientes específicos (un cliente eliminado) los días Lunes y Viernes',
  ],
  [
    { limitToRegisteredClients: true, limitedDates: true, endDate: start },
    'Si compras 1 cualquier producto(s), obtienes 1 cualquier producto(s) gratis para clientes registrados (válida del 01/03/26 al 01/03/26)',
  ],
])('tells what a rule does: %j', (values, sentence) => {
  expect(generateRuleSummary({ ...blank, ...values }, names)).toBe(sentence)
})
