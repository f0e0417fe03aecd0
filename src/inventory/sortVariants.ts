import type { Producto, VariantOption } from '../database/tables'

/** A stored variant, or one in an editor, which holds its values by option name. */
type Sortable = Pick<Producto, 'attributesSummary'> | { attributes: Record<string, string> }

/** Variants in the order of their parent's option list, values that it doesn't have last. */
export function sortVariants<T extends Sortable>(
  variants: readonly T[],
  options: readonly VariantOption[],
): T[] {
  // A summary holds the values in the order of their names, see `variantSummary`.
  const names = options.map(({ name }) => name).sort((a, b) => a.localeCompare(b))
  const placesOf = (variant: T) => {
    const parts = 'attributes' in variant ? undefined : (variant.attributesSummary ?? '').split(' / ')
    return options.map(({ name, values }) => {
      const value = 'attributes' in variant ? variant.attributes[name] : parts?.[names.indexOf(name)]?.trim()
      const place = values.indexOf(value ?? '')
      return place < 0 ? values.length : place
    })
  }
  const places = new Map(variants.map((variant) => [variant, placesOf(variant)]))
  return [...variants].sort((a, b) => {
    const [first, second] = [places.get(a)!, places.get(b)!]
    const deciding = first.findIndex((place, index) => place !== second[index])
    return deciding < 0 ? 0 : first[deciding]! - second[deciding]!
  })
}
