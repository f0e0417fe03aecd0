import { parseAmount } from './amounts'

it.each([
  ['1500', 1500],
  ['1,500.50', 1500.5],
  ['$1,250.00', 1250],
  ['1,250', 1250],
  ['12,345,678.9', 12345678.9],
  ['-$ 20.00', -20],
  ['1\u00a0500.5', 1500.5],
  ['12,50', 12.5],
  ['1500,5', 1500.5],
  ['0,125', 0.125],
  ['.5', 0.5],
  // While someone is still typing.
  ['12.', 12],
  ['0', 0],
])('reads "%s" as %p', (text, amount) => {
  expect(parseAmount(text)).toBe(amount)
})

it.each([
  '',
  ' ',
  '$',
  '-',
  '.',
  'doce',
  '12 pzas',
  '1.500,50',
  '1,25,000',
  '1,500,',
  '1.2.3',
  '1e3',
  '0x10',
  'NaN',
])('refuses "%s"', (text) => {
  expect(parseAmount(text)).toBeUndefined()
})
