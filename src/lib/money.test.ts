import { formatMoney, fromCents, roundMoney, sumMoney, toCents } from './money'

it.each([
  [0, '$0.00'],
  [-0.001, '$0.00'],
  [1234.5, '$1,234.50'],
  [118999, '$118,999.00'],
  [-20, '-$20.00'],
  [0.1 + 0.2, '$0.30'],
])('writes %p as %s', (amount, text) => {
  expect(formatMoney(amount)).toBe(text)
})

it.each([
  [1.005, 101],
  [-1.005, -101],
  [8.345 * 3, 2504],
  [66.66666, 6667],
  [0.0049, 0],
  [-0.0049, 0],
  [9_999_999.99, 999_999_999],
])('takes %p for %p cents', (amount, cents) => {
  expect(toCents(amount)).toBe(cents)
})

it('adds amounts without leaving a rest', () => {
  expect(sumMoney([0.1, 0.2, -0.3])).toBe(0)
  expect(sumMoney([0.7, 0.1, 19.99])).toBe(20.79)
  expect(fromCents(toCents(0.1) + toCents(0.7))).toBe(0.8)
  expect(roundMoney(0.1 + 0.7)).toBe(0.8)
})
