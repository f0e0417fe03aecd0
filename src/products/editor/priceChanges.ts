import { variantSummary } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { formatMoney } from '../../lib/money'
import { type ItemForm, sharedPrice } from './itemForm'

const MOST_NAMED = 3

/**
 * Which stored variants get another price with that of their product: "También cambia M: $50.00 → $20.00". They are those that
 * cost the same as it does, maybe by chance.
 */
export function describePriceChanges(before: ItemForm | undefined, form: ItemForm): string[] {
  const prices = new Map(
    before?.variants.map(({ id, precio }) => [id, precio ?? sharedPrice(before) ?? 0] as const),
  )
  const price = sharedPrice(form) ?? 0
  const following = form.variants.filter(
    ({ id, precio }) => id && precio === undefined && prices.has(id) && prices.get(id) !== price,
  )
  return [...groupBy(following, ({ id }) => prices.get(id)!)].map(([earlier, variants]) => {
    const names = variants.slice(0, MOST_NAMED).map(({ attributes }) => variantSummary(attributes))
    const others = variants.length - names.length
    const listed = names.join(', ') + (others ? ` y ${others} más` : '')
    return `También ${variants.length > 1 ? 'cambian' : 'cambia'} ${listed}: ${formatMoney(earlier)} → ${formatMoney(price)}`
  })
}
