import { getStockStatus, itemStatus } from './stockStatus'

it.each([
  [undefined, 10, true, 'Calculando...'],
  [0, 10, false, 'Agotado'],
  [-2, 10, true, 'Agotado'],
  [10, 10, true, 'Stock Bajo'],
  [11, 10, true, 'En Stock'],
  [1, 10, false, 'En Stock'],
  [1, 0, true, 'En Stock'],
])('a stock of %s with a minimum of %s (applies: %s) is "%s"', (stock, minimum, applies, text) => {
  expect(getStockStatus(stock, minimum, applies).text).toBe(text)
})

it('never calls an unlimited item sold out', () => {
  const item = { stock: 0, minimum: 10, isUnlimited: false }
  expect(itemStatus({ ...item, isUnlimited: true }).text).toBe('Ilimitado')
  expect(itemStatus({ ...item, stock: 999_999 })).toMatchObject({ text: 'Ilimitado', count: '∞' })
  expect(itemStatus({ ...item, stock: 4 })).toMatchObject({ text: 'Stock Bajo', count: '4' })
  expect(itemStatus({ ...item, stock: 4, minimum: null }).text).toBe('En Stock')
})
