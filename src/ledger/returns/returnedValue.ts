import { roundMoney, sumMoney } from '../../lib/money'
import { roundQuantity } from '../../lib/quantities'

/** A line of a sale with what was returned of it. */
interface SoldLine {
  id: string
  cantidad: number
  precioUnitario: number
  /** The promotions' discount on this line, in pesos. */
  descuentoPromociones?: number | null
  /** How many pieces were returned already. */
  returned: number
  /** What those were worth. */
  returnedValue: number
}

/** A sale with its lines, as `returnedValues` needs it. */
export interface SoldGoods {
  /** The total of the sale after all discounts. */
  total: number
  /** Without the components of kits. */
  lines: readonly SoldLine[]
}

/**
 * The value of returned goods by the id of their line: what was really paid for them, never more than their price. The
 * discount of a promotion lowers only the lines that took part in it, any other discount lowers all. The last pieces of
 * a line are worth the rest of what was paid for it, the last goods of a sale the rest of its total: so no cent is
 * left.
 */
export function returnedValues(
  { total, lines }: SoldGoods,
  /** How many pieces are returned now, by the id of their line. */
  quantities: ReadonlyMap<string, number>,
): Map<string, number> {
  const worthOf = ({ cantidad, precioUnitario, descuentoPromociones }: SoldLine) =>
    Math.max(0, cantidad * precioUnitario - (descuentoPromociones ?? 0))
  const worth = sumMoney(lines.map(worthOf))
  const paid = Math.min(total, worth)
  const share = worth > 0 ? paid / worth : 0
  const values = new Map<string, number>()
  for (const line of lines) {
    const { id, cantidad, returned, returnedValue } = line
    const quantity = quantities.get(id)
    if (!quantity) continue
    const rest = Math.max(0, roundMoney(worthOf(line) * share) - returnedValue)
    // Pieces that came back may have cost less than those that a correction has added since.
    const price = rest / (cantidad - returned)
    const isLast = roundQuantity(returned + quantity) >= cantidad
    values.set(id, roundMoney(isLast ? rest : quantity * price))
  }
  const isWhole = lines.every(
    ({ id, cantidad, returned }) => roundQuantity(returned + (quantities.get(id) ?? 0)) >= cantidad,
  )
  const last = [...values.keys()].at(-1)
  if (isWhole && last) {
    const others = [...values].filter(([id]) => id !== last).map(([, value]) => value)
    const before = lines.map(({ returnedValue }) => returnedValue)
    values.set(last, Math.max(0, sumMoney([paid, ...[...others, ...before].map((value) => -value)])))
  }
  return values
}
