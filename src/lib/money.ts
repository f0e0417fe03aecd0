// Creating a formatter is slow on phones, so the whole app shares this one.
const pesos = new Intl.NumberFormat('es-MX', { style: 'currency', currency: 'MXN' })

/** An amount as people read it: "$1,234.50", "-$20.00". */
export function formatMoney(amount: number): string {
  const cents = Math.round(amount * 100)
  // A tiny negative remainder must not show as "-$0.00".
  return pesos.format(cents === 0 ? 0 : amount)
}
