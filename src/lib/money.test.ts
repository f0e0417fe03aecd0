import { formatMoney } from './money'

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
