import { groupMovimientosByDate } from './documentDays'
import { bandOf, type ListedDocument, lookOf, unitsOf } from './documentLook'

const documento = (values: object, records: object = {}) =>
  ({
    id: 'x',
    tipoMovimiento: 'Venta',
    metodoPago: 'efectivo',
    estadoCompra: '',
    costoTotal: 500,
    unidadesTotales: 5,
    ordenServicioId: null,
    estadoOrden: null,
    comentarios: '',
    paid: 0,
    returned: 0,
    deducted: 0,
    ...values,
    ...records,
  }) as ListedDocument
const credito = { metodoPago: 'credito' }
const orden = { ordenServicioId: 'o' }

it.each<[ListedDocument, title: string, units: string, band: string | undefined, note: string | undefined]>([
  [documento({}), 'Venta', '-5 uds.', 'Efectivo', undefined],
  [documento(credito, { paid: 300 }), 'Venta', '-5 uds.', 'Crédito', 'Saldo Pendiente: $200.00'],
  [documento(credito, { paid: 500 }), 'Venta', '-5 uds.', 'Crédito', 'Liquidado 100%'],
  [
    documento({ tipoMovimiento: 'compra', estadoCompra: 'Pendiente' }),
    'Compra',
    '+5 uds.',
    'Pendiente',
    undefined,
  ],
  [
    documento({ ...orden, metodoPago: 'apartado' }),
    'Recibo de Taller',
    '1 servicio',
    'Taller (En Proceso)',
    'Saldo Pendiente: $500.00',
  ],
  [documento(orden), 'Recibo de Taller', '1 servicio', 'Taller (Entregado) ✅', 'Pagado (Contado)'],
  // Paid for, and still on the bench.
  [
    documento({ ...orden, estadoOrden: 'listo' }),
    'Recibo de Taller',
    '1 servicio',
    'Taller (En Proceso)',
    'Pagado (Contado)',
  ],
  [
    documento({ ...orden, estadoCompra: 'cancelada' }),
    'Recibo de Taller',
    '1 servicio',
    'Taller (Cancelado) ❌',
    undefined,
  ],
  // What leaves a store is less there, and more in the other one.
  [
    documento({ tipoMovimiento: 'Transferencia', metodoPago: 'transferencia_salida' }),
    'Transf. Saliente',
    '-5 uds.',
    undefined,
    undefined,
  ],
  [
    documento({ tipoMovimiento: 'Transferencia', metodoPago: 'transferencia_entrada' }),
    'Transf. Entrante',
    '+5 uds.',
    undefined,
    undefined,
  ],
  [
    documento({ tipoMovimiento: 'Comprobacion de stock', unidadesTotales: -3 }),
    'Comprobación',
    '-3 uds.',
    undefined,
    undefined,
  ],
])('%# is described as "%s"', (listed, title, units, band, note) => {
  expect(lookOf(listed).title).toBe(title)
  expect(unitsOf(listed)).toBe(units)
  expect([bandOf(listed)?.label, bandOf(listed)?.note]).toEqual([band, note])
})

it('puts documents below their day, and names the year of older ones', () => {
  const at = (...date: [number, number, number]) => ({ fecha: new Date(...date, 13).getTime() })
  const days = [at(2026, 2, 5), at(2026, 2, 4), at(2026, 0, 9), at(2025, 2, 5)]
  const sections = groupMovimientosByDate(days, new Date(2026, 2, 5, 9).getTime())
  expect(sections.map(({ title }) => title)).toEqual(['Hoy', 'Ayer', '9 de enero', '5 de marzo de 2025'])
})
