// Amounts are pesos everywhere, as stored files and other devices have them. They are compared and added in cents.

/**
 * Added before rounding, because sums and products of pesos can be a little too small: 1.005 × 100 is
 * 100.49999999999999.
 */
const NEARLY = 1e-6

/** An amount in whole cents. Half a cent is rounded up, below 0 down. */
export function toCents(amount: number): number {
  const cents = Math.round(Math.abs(amount) * 100 + NEARLY)
  // Never -0, which would be written as "-0".
  return amount < 0 && cents ? -cents : cents
}

export const fromCents = (cents: number): number => cents / 100

/** An amount as it is stored. */
export const roundMoney = (amount: number): number => fromCents(toCents(amount))

/** The sum of amounts, each rounded to cents: what a ticket adds up to. */
export const sumMoney = (amounts: Iterable<number>): number => {
  let cents = 0
  for (const amount of amounts) cents += toCents(amount)
  return fromCents(cents)
}

/** An amount shared out by weights, in whole cents that add up to it. */
export function shareMoney(amount: number, weights: readonly number[]): number[] {
  let centsLeft = toCents(amount)
  let weightLeft = weights.reduce((sum, weight) => sum + weight, 0)
  return weights.map((weight) => {
    if (weight <= 0) return 0
    const cents = Math.round((centsLeft * weight) / weightLeft)
    centsLeft -= cents
    weightLeft -= weight
    return fromCents(cents)
  })
}

// Creating a formatter is slow on phones, so the whole app shares this one.
const pesos = new Intl.NumberFormat('es-MX', { style: 'currency', currency: 'MXN' })

/** An amount as people read it: "$1,234.50", "-$20.00". */
export const formatMoney = (amount: number): string => pesos.format(roundMoney(amount))

const unitPrices = new Intl.NumberFormat('es-MX', {
  style: 'currency',
  currency: 'MXN',
  maximumFractionDigits: 5,
})

/** The price of one piece that was bought, which may have parts of a cent: "$2.66667". */
export const formatUnitPrice = (price: number): string => unitPrices.format(price)

/** The same as `formatMoney` without commas, as messages and the trail have it: "$1234.50". */
export const plainMoney = (amount: number): string => `$${roundMoney(amount).toFixed(2)}`
