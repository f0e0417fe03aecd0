import { isReservedAttribute, type VariantOption } from '../../database/tables'
import { getProductFields } from '../../inventory/productFields'
import { DEFAULT_OPTION, optionKeys } from '../../inventory/variantAttributes'
import { lookUp } from '../../lib/lookUp'

/** What a product or variant is described by, by attribute key; in an editor the values of a variant by option name. */
export type Attributes = Record<string, string>

/** What it takes to tell the option values of a variant from its other attributes. */
export interface VariantContext {
  /** Those of its parent. */
  options: readonly VariantOption[]
  tipoNegocio: string | null | undefined
}

/** The values of a variant by option name, with the attribute keys that hold them. */
export function readVariantValues(attributes: Attributes, { options, tipoNegocio }: VariantContext) {
  const values: Attributes = {}
  const keys = new Set<string>()
  for (const { name } of options) {
    const [first, ...others] = optionKeys(Object.keys(attributes), name)
    if (first === undefined) continue
    values[name] = attributes[first]!
    for (const key of [first, ...others]) keys.add(key)
  }
  // A publisher tells no variants apart, unless the shop made it an option.
  const fields = new Set(getProductFields(tipoNegocio, true).fields.map(({ key }) => key))
  for (const [key, value] of Object.entries(attributes)) {
    if (keys.has(key) || isReservedAttribute(key) || key.startsWith('_') || fields.has(key)) continue
    values[key] = value
    keys.add(key)
  }
  return { values, keys: [...keys] }
}

/** The values of a variant that has none among its attributes, as its summary tells them: "Azul / M". */
export function valuesInSummary(summary: string | null, options: readonly VariantOption[]): Attributes {
  if (!summary) return {}
  if (options.length < 2) return { [options[0]?.name ?? DEFAULT_OPTION]: summary }
  // In the order of the names, see `variantSummary`.
  const names = options.map(({ name }) => name).sort((a, b) => a.localeCompare(b))
  const parts = summary.split(' / ')
  return parts.length === names.length
    ? Object.fromEntries(options.map(({ name }) => [name, parts[names.indexOf(name)]!]))
    : {}
}

/**
 * An option list with all values that the variants have. Two phones may each have added a size, and one list has won. A
 * lost list is made anew from the variants.
 */
export function completeOptions(
  options: readonly VariantOption[],
  variants: readonly Attributes[],
): VariantOption[] {
  const names = options.length ? options.map(({ name }) => name) : variants.flatMap(Object.keys)
  return [...new Set(names)].map((name) => {
    const listed = options.find((option) => option.name === name)?.values ?? []
    return {
      name,
      values: [...new Set([...listed, ...variants.flatMap((values) => lookUp(values, name) ?? [])])],
    }
  })
}
