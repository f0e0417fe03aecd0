import { localPhone, typedPhone, whatsAppNumber } from './phone'

it.each([
  ['+52 33 1234 5678', '3312345678'],
  ['+52 1 33 1234 5678', '3312345678'],
  ['(33) 1234-5678', '3312345678'],
  // Area codes that look like the country's.
  ['5215551234', '5215551234'],
  ['52 1555 1234', '5215551234'],
  ['33123456789', '3312345678'],
  ['(33) 12-34', '331234'],
  ['', ''],
])('reads %p as %p', (typed, phone) => {
  expect(localPhone(typed)).toBe(phone)
  expect(localPhone(typedPhone(typed))).toBe(phone)
})

it.each([
  ['442 555 0134', '524425550134'],
  ['+52 442 555 0134', '524425550134'],
  ['+1 212 555 0134', '12125550134'],
  [null, ''],
])('writes to %p as %p', (phone, number) => expect(whatsAppNumber(phone)).toBe(number))
