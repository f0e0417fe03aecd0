/** Goods are sold by weight too, and 0.3 - 0.1 is 0.19999999999999998. */
export const roundQuantity = (quantity: number): number => Math.round(quantity * 1e6) / 1e6 || 0

export function sumQuantities(quantities: Iterable<number>): number {
  let sum = 0
  for (const quantity of quantities) sum += quantity
  return roundQuantity(sum)
}

// Creating a formatter is slow on phones, and `toLocaleString` creates one at each call.
const plain = new Intl.NumberFormat('es-MX')

/** A quantity or count as people read it: "1,234.5". */
export const formatQuantity = (quantity: number): string => plain.format(quantity)

/** "1 ud", "2.5 uds". */
export const formatUnits = (quantity: number): string =>
  `${formatQuantity(quantity)} ${Math.abs(quantity) === 1 ? 'ud' : 'uds'}`
