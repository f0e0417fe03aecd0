import type { ActivityRecords } from '../../reports/actividad/activity'
import { RECENT, recentActivity } from './recentActivity'

const now = 1_000_000_000
const documento = (tipoMovimiento: string, costoTotal: number, values = {}) =>
  ({
    id: 'd',
    fecha: now,
    tipoMovimiento,
    costoTotal,
    estadoCompra: '',
    comentarios: null,
    ordenServicioId: null,
    ...values,
  }) as ActivityRecords['documents'][number]
const nothing: ActivityRecords = { documents: [], gastos: [], abonos: [] }

it.each([
  ['Venta', 100, 'Venta registrada', 100],
  ['Compra', 100, 'Compra de productos', -100],
  ['Devolución', -50, 'Devolución registrada', -50],
  // He took something dearer in exchange, and paid the difference.
  ['Devolución', 150, 'Devolución registrada', 150],
  ['Taller', 500, 'Recibo de Taller', undefined],
])('shows %j over %d as "%s", %d', (type, total, title, amount) => {
  const [item] = recentActivity({ ...nothing, documents: [documento(type, total)] }, now)
  expect(item).toMatchObject({ title })
  expect(item?.amount).toBe(amount)
})

it.each([
  ['Comprobacion de stock', {}, 'Comprobación de stock'],
  ['Transferencia', {}, 'Transferencia entre tiendas'],
  ['Fabricación', {}, 'Movimiento: Fabricación'],
  ['Entrada de stock', {}, 'Movimiento: Entrada de stock'],
  ['', {}, 'Movimiento de Stock'],
  ['Venta', { countsByAbonos: true }, 'Venta registrada'],
  // It only lowers what the customer owes.
  ['Devolución', { costoTotal: -135, estadoCompra: '{"montoReembolsado":0}' }, 'Devolución registrada'],
])('takes what goods are worth for no money: %j %j', (type, values, title) => {
  const [item] = recentActivity({ ...nothing, documents: [documento(type, 135, values)] }, now)
  expect(item).toMatchObject({ title, amount: 135, isValue: true })
})

it('takes only what was paid back for money that went out', () => {
  const devolucion = documento('Devolución', -75, { estadoCompra: '{"montoReembolsado":25}' })
  expect(recentActivity({ ...nothing, documents: [devolucion] }, now)[0]).toMatchObject({ amount: -25 })
})

it('lists the newest five of the last two days, whatever they are', () => {
  const recent: ActivityRecords = {
    documents: [1, 3, 5].map((ago) => documento('Venta', 1, { id: `v${ago}`, fecha: now - ago })),
    gastos: [
      { id: 'luz', fecha: now - 2, nombre: 'Luz', importe: 80 },
      { id: 'sin nombre', fecha: now - RECENT, nombre: '', importe: 20 },
      { id: 'viejo', fecha: now - RECENT - 1, nombre: 'Renta', importe: 9 },
    ],
    abonos: [],
  }
  const titles = (at: number) => recentActivity(recent, at).map(({ title, amount }) => `${title} ${amount}`)
  expect(titles(now)).toEqual([
    'Venta registrada 1',
    'Gasto: Luz -80',
    'Venta registrada 1',
    'Venta registrada 1',
    'Gasto: General -20',
  ])
  expect(titles(now + 1)).toHaveLength(4)
})
