import { directionOf, totalOf } from './movementKinds'

const line = { metodoPago: '', estadoCompra: '', nombreManual: null, isNegative: false }

it.each([
  ['Venta', {}, 'out', 'out'],
  ['Venta', { isNegative: true }, 'in', 'in'],
  ['Compra', { estadoCompra: 'Completado' }, 'in', 'in'],
  ['Compra', { estadoCompra: 'Cotizacion' }, 'in', undefined],
  ['Compra', { estadoCompra: 'Pendiente' }, 'in', undefined],
  ['Transferencia', { metodoPago: 'transferencia_entrada' }, 'in', 'in'],
  ['Transferencia', { metodoPago: 'transferencia_salida' }, 'out', 'out'],
  ['Fabricación', { isNegative: true }, 'out', 'out'],
  ['Fabricación', {}, 'in', 'in'],
  ['Devolución', { nombreManual: 'devolucion_vendible' }, 'in', undefined],
  ['Devolución', { nombreManual: 'cambio_salida' }, 'out', undefined],
  ['Comprobacion de stock', {}, 'count', undefined],
  ['Entrada de stock', {}, 'in', 'in'],
  ['Taller', {}, 'out', undefined],
])('%s %j goes %s and counts as %s', (tipoMovimiento, values, direction, total) => {
  const entry = { ...line, tipoMovimiento: tipoMovimiento as never, ...values }
  expect([directionOf(entry), totalOf(entry)]).toEqual([direction, total])
})
