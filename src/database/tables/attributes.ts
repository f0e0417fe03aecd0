import type { SQLWrapper } from 'drizzle-orm'
import { parseList } from '../../lib/json'
import { subSelect } from '../query/subSelect'

/** The attribute keys with a meaning of their own; on a variant every other key holds an option value. */
export const AttributeKey = {
  /** "true": the stock of the product is not counted. */
  stockIlimitado: 'stock_ilimitado',
  stockMinimo: 'stock_minimo',
  /** "false": the product is never reported as running low. */
  useStockMinimo: 'use_stock_minimo',
  /** On the parent of variants: its options, see `variantOptions`. */
  variantOptions: '_variants_options_config',
} as const

export const isReservedAttribute = (key: string) => Object.values<string>(AttributeKey).includes(key)

/** SQL for the value of one of a product's attributes. */
export const attributeOf = (productId: SQLWrapper, key: string) => subSelect<string | null>`
  select attribute_value from product_attributes
  where product_id = ${productId} and attribute_key = ${key} and is_deleted = 0
  order by id limit 1`

/** An option of a product, such as "Color", and its values, both in the order shown. */
export type VariantOption = { name: string; values: string[] }

export const variantOptions = (config: string | null | undefined): VariantOption[] =>
  (parseList<Partial<VariantOption> | null>(config) ?? []).flatMap((option) =>
    typeof option?.name === 'string' && Array.isArray(option.values)
      ? [{ name: option.name, values: option.values }]
      : [],
  )

/** The option values of a variant as one text, in the alphabetical order of the options' names: "Azul / M". */
export const variantSummary = (values: Record<string, string>) =>
  Object.keys(values)
    .sort((a, b) => a.localeCompare(b))
    .map((name) => values[name])
    .join(' / ')

export const variantName = (parentName: string, summary: string | null) =>
  `${parentName.trim()} - ${summary ?? ''}`
