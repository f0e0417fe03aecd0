import { getStockStatus, itemStatus, stockRules } from './stockStatus'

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

it.each([
  ['5', 5],
  ['2.5 kg', 2.5],
  ['0', 0],
  ['', 10],
  ['abc', 10],
  [undefined, 10],
])('takes "%s" as a minimum of %s', (stored, minimum) => {
  expect(stockRules({ stock_minimo: stored }, 10).minimum).toBe(minimum)
})

it('lets a variant inherit whether a minimum applies, and nothing else', () => {
  const parent = { stock_minimo: '3', use_stock_minimo: 'false', stock_ilimitado: 'true' }
  expect(stockRules({}, 10, parent)).toEqual({ minimum: 10, appliesMinimum: false, isUnlimited: false })
  expect(stockRules({ use_stock_minimo: 'true' }, 10, parent).appliesMinimum).toBe(true)
})

it('never calls an unlimited item sold out', () => {
  expect(itemStatus(0, stockRules({ stock_ilimitado: 'true' }, 10)).text).toBe('Ilimitado')
  expect(itemStatus(999_999, stockRules({}, 10))).toMatchObject({ text: 'Ilimitado', count: '∞' })
  expect(itemStatus(4, stockRules({}, 10))).toMatchObject({ text: 'Stock Bajo', count: '4' })
})
