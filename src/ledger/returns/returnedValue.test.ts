import { roundMoney, sumMoney } from '../../lib/money'
import { returnedValues, type SoldGoods } from './returnedValue'

const sold = (total: number, ...lines: [cantidad: number, precio: number][]): SoldGoods => ({
  total,
  lines: lines.map(([cantidad, precioUnitario], index) => ({
    id: `${index}`,
    cantidad,
    precioUnitario,
    returned: 0,
    returnedValue: 0,
  })),
})

/** Gives back what a return says, and the sale as the next one sees it. */
function giveBack(sale: SoldGoods, quantities: Record<string, number>) {
  const values = returnedValues(sale, new Map(Object.entries(quantities)))
  const lines = sale.lines.map((line) => ({
    ...line,
    returned: line.returned + (quantities[line.id] ?? 0),
    returnedValue: roundMoney(line.returnedValue + (values.get(line.id) ?? 0)),
  }))
  return { values: [...values.values()], sale: { ...sale, lines } }
}

it('pays back what was really paid', () => {
  // Two for the price of one.
  expect(giveBack(sold(100, [2, 100]), { 0: 1 }).values).toEqual([50])
  expect(giveBack(sold(100, [1, 100]), { 0: 1 }).values).toEqual([100])
  // A repair costs more than its parts.
  expect(giveBack(sold(800, [1, 140]), { 0: 1 }).values).toEqual([140])
  expect(giveBack(sold(0, [1, 0]), { 0: 1 }).values).toEqual([0])
})

it('takes a promotion off what took part in it, and what was typed off everything', () => {
  const shoesForOne = (total: number) => {
    const sale = sold(total, [2, 1000], [1, 1000])
    const [shoes, jacket] = sale.lines
    return { ...sale, lines: [{ ...shoes!, descuentoPromociones: 1000 }, jacket!] }
  }
  expect(giveBack(shoesForOne(2000), { 0: 2 }).values).toEqual([1000])
  expect(giveBack(shoesForOne(2000), { 1: 1 }).values).toEqual([1000])
  expect(giveBack(shoesForOne(1800), { 0: 1 }).values).toEqual([450])
  expect(giveBack(shoesForOne(1800), { 0: 2, 1: 1 }).values).toEqual([900, 900])
})

it('pays back for a new piece what it cost, where cheaper ones have come back', () => {
  // Two coffees sold as "2x1" came back. Then two more were added at their price.
  const [coffee] = sold(225, [4, 75]).lines
  const line = { ...coffee!, descuentoPromociones: 75, returned: 2, returnedValue: 75 }
  const first = giveBack({ total: 225, lines: [line] }, { 0: 1 })
  expect([first.values, giveBack(first.sale, { 0: 1 }).values]).toEqual([[75], [75]])
})

it('leaves no cent, whatever the order', () => {
  const sale = sold(200, [3, 75])
  const first = giveBack(sale, { 0: 1 })
  const second = giveBack(first.sale, { 0: 1 })
  const third = giveBack(second.sale, { 0: 1 })
  expect([first.values, second.values, third.values]).toEqual([[66.67], [66.67], [66.66]])

  let seed = 7
  const random = (below: number) => {
    seed = (seed * 16807) % 2147483647
    return seed % below
  }
  for (let round = 0; round < 200; round++) {
    const lines = Array.from({ length: 1 + random(4) }, (): [number, number] => [
      1 + random(6),
      random(10000) / 100,
    ])
    const subtotal = sumMoney(lines.map(([cantidad, precio]) => cantidad * precio))
    let left = sold(roundMoney((subtotal * (20 + random(81))) / 100), ...lines)
    const { total } = left
    let paidBack = 0
    while (left.lines.some(({ cantidad, returned }) => returned < cantidad)) {
      const some = left.lines.map(({ id, cantidad, returned }) => [id, random(cantidad - returned + 1)])
      const { values, sale } = giveBack(left, Object.fromEntries(some.filter(([, quantity]) => quantity)))
      expect(Math.min(0, ...values)).toBe(0)
      paidBack = sumMoney([paidBack, ...values])
      left = sale
    }
    expect(paidBack).toBe(total)
  }
})
