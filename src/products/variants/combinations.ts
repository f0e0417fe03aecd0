import type { VariantOption } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { isSame } from '../../lib/isSame'
import type { Attributes } from './variantValues'

/** All ways to choose one value of each option, the first option varying slowest. */
const combine = (options: readonly VariantOption[]) =>
  options.reduce<Attributes[]>(
    (combinations, { name, values }) =>
      combinations.flatMap((chosen) => values.map((value) => ({ ...chosen, [name]: value }))),
    [{}],
  )

/**
 * The variants for all combinations of values. Those that exist stay as they are, with their codes, prices and stock, also
 * where several have the same values. Only if an option was removed that told them apart the first one takes their place.
 */
export function generateCombinationsFromOptions<Variant extends { attributes: Attributes }>(
  options: readonly VariantOption[],
  variants: readonly Variant[],
  create: (attributes: Attributes) => Variant,
): Variant[] {
  const usable = options.filter(({ name, values }) => name.trim() && values.length)
  if (!usable.length) return []
  const keyOf = (attributes: Attributes) => JSON.stringify(usable.map(({ name }) => attributes[name]))
  const known = groupBy(variants, (variant) => keyOf(variant.attributes))
  return combine(usable).flatMap((attributes) => {
    const found = known.get(keyOf(attributes))
    if (!found) return create(attributes)
    return found
      .filter((variant) => isSame(variant.attributes, found[0]!.attributes))
      .map((variant) => ({ ...variant, attributes }))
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
