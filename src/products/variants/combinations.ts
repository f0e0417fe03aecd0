import type { VariantOption } from '../../database/tables'
import type { Attributes } from './variantValues'

/** All ways to choose one value of each option, the first option varying slowest. */
const combine = (options: readonly VariantOption[]) =>
  options.reduce<Attributes[]>(
    (combinations, { name, values }) =>
      combinations.flatMap((chosen) => values.map((value) => ({ ...chosen, [name]: value }))),
    [{}],
  )

/** One variant for each combination of values. Those that exist go on, with their codes, prices and stock. */
export function generateCombinationsFromOptions<Variant extends { attributes: Attributes }>(
  options: readonly VariantOption[],
  variants: readonly Variant[],
  create: (attributes: Attributes) => Variant,
): Variant[] {
  const usable = options.filter(({ name, values }) => name.trim() && values.length)
  if (!usable.length) return []
  const keyOf = (attributes: Attributes) => JSON.stringify(usable.map(({ name }) => attributes[name]))
  // Of several that fit the first goes on.
  const known = new Map([...variants].reverse().map((variant) => [keyOf(variant.attributes), variant]))
  return combine(usable).map((attributes) => {
    const variant = known.get(keyOf(attributes))
    return variant ? { ...variant, attributes } : create(attributes)
  })
}

/** The variants after an option of theirs was renamed, or some of its values. */
export const renameValues = <Variant extends { attributes: Attributes }>(
  variants: readonly Variant[],
  option: { from: string; to: string; changed: ReadonlyMap<string, string> },
): Variant[] =>
  variants.map((variant) => {
    const { [option.from]: value, ...others } = variant.attributes
    if (value === undefined) return variant
    return { ...variant, attributes: { ...others, [option.to]: option.changed.get(value) ?? value } }
  })
