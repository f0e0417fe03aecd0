import { paceOf } from './restockPace'

const DAY = 86_400_000

it.each([
  [3, 0, 90],
  [3, 0.5, 90],
  [10, 60, 5],
  [1, 40, 1],
  [0, 40, 0],
])('%d gone in %d days are %d a month', (salidas, days, pace) => {
  expect(paceOf({ stockActual: 1, salidas, desde: 0 }, days * DAY).salidasPorMes).toBe(pace)
})

it.each([
  [0, 5, 'Producto agotado'],
  [-2, 0, 'Producto agotado'],
  [2, 0, '+1 Mes'],
  [30, 30, '+1 Mes'],
  [1, 100, '1 día'],
  [6, 30, '6 días'],
  [7, 30, '1 semana'],
  [10, 30, '1 semana'],
  [5, 12, '2 semanas'],
  [24, 30, '3 semanas'],
  [25, 30, '+1 Mes'],
])('%d in stock at %d a month last %s', (stockActual, salidas, text) => {
  expect(paceOf({ stockActual, salidas, desde: 0 }, 30 * DAY).tiempoDura).toBe(text)
})
