import { changeOf, noticeOfOtherKind, quickCashAmounts } from './payment'

it.each([
  [0, [0, 500, 1000]],
  [120.5, [121, 500, 1000]],
  [499.5, [500, 1000]],
  [500, [500, 1000]],
  [500.01, [501, 1000, 1500]],
  [1000, [1000, 1500]],
  [1234.56, [1235, 1500]],
  [1499.2, [1500]],
  [2750, [2750, 3000]],
])('offers the notes for $%d', (total, amounts) => expect(quickCashAmounts(total)).toEqual(amounts))

const cash = { metodoPago: 'contado', paymentInstrument: 'efectivo' } as const

it.each<[string, Parameters<typeof changeOf>[0], number?, number?, number?]>([
  ['what is too much', cash, 500, 412.5],
  ['what is missing', cash, 50, -37.5],
  // In pesos 0.3 would be missing a little of 0.1 + 0.2.
  ['nothing for the exact amount', cash, 0.1 + 0.2, 0, 0.3],
  ['nothing to know while no cash was typed', cash, undefined, undefined],
  ['no change for a card', { ...cash, paymentInstrument: 'tarjeta' }, 50, undefined],
  ['no change on credit', { ...cash, metodoPago: 'credito' }, 50, undefined],
])('gives back %s', (_, sale, cashReceived, change, total = 87.5) => {
  expect(changeOf(sale, total, { cashReceived })).toBe(change)
})

const card = { metodoPago: 'contado', paymentInstrument: 'tarjeta' } as const

it.each<[string, number, number, Parameters<typeof changeOf>[0], RegExp | undefined]>([
  ['a rest is paid by card', 605, 150, card, /\$605\.00 .* en efectivo .* con tarjeta\. .*venta nueva/],
  ['a part is given back on the card', 605, -50, card, /devolución/],
  ['only the kind is corrected', 605, 0, card, undefined],
  ['the kind stays', 605, 150, cash, undefined],
  ['the sale is put on credit', 0, 755, { ...card, metodoPago: 'credito' }, undefined],
])('says what was paid before counts otherwise, too, when %s', (_, paid, due, sale, said) => {
  const notice = noticeOfOtherKind({ paid, paidBy: 'efectivo', due, sale })
  if (said) expect(notice).toMatch(said)
  else expect(notice).toBeUndefined()
})
