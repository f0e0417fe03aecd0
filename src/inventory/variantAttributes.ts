import { AttributeKey, type VariantOption } from '../database/tables'

/** The option that tells variants apart when nobody has named one. */
export const DEFAULT_OPTION = 'Modelo'

/** The attribute of a parent with the options of its variants. */
export const optionsAttribute = (...options: VariantOption[]) => ({
  attributeKey: AttributeKey.variantOptions,
  attributeValue: JSON.stringify(options.map(({ name, values }) => ({ name, values }))),
})

/** How products that were grouped or imported name their option: "Tipo de Cable" is "variante_tipo_de_cable". */
const groupedKey = (optionName: string) => `variante_${optionName.toLowerCase().replace(/\s+/g, '_')}`

/** The attribute of a variant with its value of that option. */
export const optionValueAttribute = (optionName: string, attributeValue: string) => ({
  attributeKey: groupedKey(optionName),
  attributeValue,
})

/**
 * The attribute keys under which a variant may hold its value of an option, the one that counts first: the name as it
 * stands in the option list, then in other letters, then as grouping writes it.
 */
export function optionKeys(keys: readonly string[], optionName: string): string[] {
  const isNamed = (key: string) => key.toLowerCase() === optionName.toLowerCase()
  const isGrouped = (key: string) => key.toLowerCase() === groupedKey(optionName)
  return [
    ...new Set([
      ...keys.filter((key) => key === optionName),
      ...keys.filter(isNamed),
      ...keys.filter(isGrouped),
    ]),
  ]
}

/** The price a parent is shown with: the lowest of its variants that have one. */
export function lowestPrice(prices: readonly (number | null | undefined)[]): number | undefined {
  const set = prices.filter((price) => price != null && price > 0) as number[]
  return set.length > 0 ? set.reduce((lowest, price) => Math.min(lowest, price)) : undefined
}

/** What a variant costs on average, of those that have a cost; nothing where none has. */
export function averageVariantCost(costs: readonly (number | null | undefined)[]): number | undefined {
  const known = costs.flatMap((cost) => cost || [])
  return known.length ? known.reduce((sum, cost) => sum + cost) / known.length : undefined
}

/** The brand of a product whose variants have these: one medicine may have several makers, and none then. */
export const sharedBrand = (brands: readonly (string | null | undefined)[]): string | null =>
  (new Set(brands).size === 1 && brands[0]) || null

/** The attributes that several products all have with the same value: their common product has them, too. */
export const sharedAttributes = <Attribute extends { attributeKey: string; attributeValue: string }>([
  first = [],
  ...others
]: readonly (readonly Attribute[])[]): Attribute[] =>
  first.filter(({ attributeKey, attributeValue }) =>
    others.every((own) =>
      own.some((other) => other.attributeKey === attributeKey && other.attributeValue === attributeValue),
    ),
  )
