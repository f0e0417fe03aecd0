import { db } from '../../database'
import type { OrdenServicio } from '../../database/tables'
import { saveAbono, saveMovimiento, saveOrden } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import {
  type Chosen,
  type ListChoices,
  orderIds,
  queryChosen,
  queryCounts,
  queryOrdenes,
  toMetrics,
} from './ordenesQueries'

const HOUR = 3_600_000
const now = Date.now()

async function list(choices: Partial<ListChoices> = {}, search = '') {
  const all = { activeTab: 'en_taller', filtroEstadoTaller: 'todos', filtroGarantia: 'todos' } as const
  const [chosen] = await db.values<Chosen>(
    queryChosen(['centro'], { ...all, ordenarPor: 'recientes', ...choices }, search),
  )
  return JSON.parse(orderIds(chosen!, Date.now())).join(' ')
}

beforeEach(async () => {
  await openCounter()
  const delivered = { estado: 'entregado', fechaEntrega: now - 24 * HOUR } as const
  const ordenes: [string, Partial<OrdenServicio>][] = [
    ['vieja', { numeroOrden: 12, fechaPrometida: now + HOUR, clienteNombre: 'Íñigo Peña' }],
    ['sin', { numeroOrden: 112, estado: 'en_reparacion', clienteTelefono: '3312005678' }],
    ['tarde', { numeroOrden: 7, fechaPrometida: now - HOUR, modelo: 'X-20', numeroSerie: 'AB12' }],
    ['lista', { numeroOrden: 8, estado: 'listo', fechaPrometida: now - 9 * HOUR }],
    ['vigente', { numeroOrden: 9, ...delivered, diasGarantia: 2 }],
    ['vencida', { numeroOrden: 10, ...delivered, diasGarantia: 0.5 }],
    ['ninguna', { numeroOrden: 11, ...delivered, diasGarantia: 0 }],
    ['cancelada', { numeroOrden: 13, estado: 'cancelado' }],
    ['borrada', { isDeleted: true }],
    ['norte', { tiendaId: 'norte' }],
  ]
  for (const [index, [id, values]] of ordenes.entries()) await saveOrden(id, { createdAt: index, ...values })
})

it.each<[Partial<ListChoices>, string]>([
  [{}, 'lista tarde sin vieja'],
  [{ ordenarPor: 'prioridad' }, 'tarde vieja sin lista'],
  [{ filtroEstadoTaller: 'pendiente' }, 'tarde vieja'],
  [{ activeTab: 'entregados', ordenarPor: 'prioridad' }, 'cancelada ninguna vencida vigente'],
  [{ activeTab: 'entregados', filtroGarantia: 'vigente' }, 'vigente'],
  [{ activeTab: 'entregados', filtroGarantia: 'vencida' }, 'ninguna vencida'],
  [{ activeTab: 'entregados', filtroGarantia: 'cancelados' }, 'cancelada'],
])('lists the orders of a store: %j', async (choices, ids) => {
  expect(await list(choices)).toBe(ids)
})

it.each([
  ['12', 'tarde sin vieja'],
  ['112', 'sin'],
  ['#00012', 'vieja'],
  ['00112', 'sin'],
  [' inigo ', 'vieja'],
  ['x20', ''],
  ['x 20', 'tarde'],
  ['frena', 'lista tarde sin vieja'],
])('finds orders by "%s"', async (search, ids) => {
  expect(await list({}, search)).toBe(ids)
})

it('counts the orders of a store, whatever is listed', async () => {
  expect(toMetrics(await queryCounts(['centro']))).toEqual({
    pendientes: 2,
    enReparacion: 1,
    listos: 1,
    cancelados: 1,
    garantiasVigentes: 1,
    totalEnTaller: 4,
    totalEntregados: 4,
  })
})

it('reads what was paid through the payment plans, and the first photo', async () => {
  const movimientoId = await saveMovimiento({ metodoPago: 'apartado' })
  await saveAbono(movimientoId, 300)
  await saveOrden('plan', { movimientoId, abono: 100, fotos: '["a","b"]' })
  await saveOrden('rota', { abono: 50, fotos: 'x' })
  expect(await queryOrdenes(['plan', 'rota'])).toMatchObject([
    { id: 'plan', paidInAbonos: 300, foto: 'a', fotoCount: 2 },
    { id: 'rota', paidInAbonos: null, foto: null, fotoCount: 0 },
  ])
})
