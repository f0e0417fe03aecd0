import { AttributeKey, type VariantOption } from '../database/tables'

/** The option that tells variants apart when nobody has named one. */
export const DEFAULT_OPTION = 'Modelo'

/** The attribute of a parent with the one option of its variants. */
export const optionsAttribute = (option: VariantOption) => ({
  attributeKey: AttributeKey.variantOptions,
  attributeValue: JSON.stringify([{ name: option.name, values: option.values }]),
})

/** The attribute of a variant with its value of that option: "Tipo de Cable" is "variante_tipo_de_cable". */
export const optionValueAttribute = (optionName: string, attributeValue: string) => ({
  attributeKey: `variante_${optionName.toLowerCase().replace(/\s+/g, '_')}`,
  attributeValue,
})

/** The price a parent is shown with: the lowest of its variants that have one. */
export function lowestPrice(prices: readonly (number | null | undefined)[]): number | undefined {
  const set = prices.filter((price) => price != null && price > 0) as number[]
  return set.length > 0 ? set.reduce((lowest, price) => Math.min(lowest, price)) : undefined
}
