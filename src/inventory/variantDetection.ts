import { variantSummary } from '../database/tables'
import { groupInSlices, mapInSlices } from '../lib/slices'
import { normalizeString, withoutAccents } from '../lib/text'

const COLOURS =
  /negr[oa]|blanc[oa]|azul|roj[oa]|verde|rosa|amarill[oa]|morad[oa]|purpura|dorad[oa]|plata|platead[oa]|gris|cafe|marron|naranja|transparente|tornasol|lila|cyan|magenta|black|white|blue|red|green|pink|yellow|purple|gold|silver|gr[ea]y|orange|clear/
const SIZES =
  /^(xs|s|m|l|xl|xxl|xxxl|ch|g|xg|xxg|(extra )?chica|mediana|(extra )?grande|28|30|32|34|36|38|40|42)$/

/** What may tell variants apart. The first test that all their values pass decides. */
const ATTRIBUTE_TESTS = {
  Color: (value: string) => COLOURS.test(withoutAccents(value)),
  Capacidad: (value: string) => /^\d+\s*[gtm]b$/.test(value),
  Talla: (value: string) => SIZES.test(value),
  Modelo: () => true,
}
export type SuggestedAttribute = keyof typeof ATTRIBUTE_TESTS

/** What values that tell variants apart seem to be. */
export function suggestAttribute(values: readonly string[]): SuggestedAttribute {
  const attributes = Object.keys(ATTRIBUTE_TESTS) as SuggestedAttribute[]
  return attributes.find((attribute) =>
    values.every((value) => ATTRIBUTE_TESTS[attribute](value.toLowerCase())),
  )!
}

const outerSeparators = /^[\s\-_/:]+|[\s\-_/:]+$/g
/** Those inside a word are part of it: a screw of 1/2 is not one of 1-2. */
const separatorsBetweenWords = /[-_/:]*\s[\s\-_/:]*/g

/** One form for a variant and the ways a file may write it: "Funda - Azul", "Funda Azul", "Funda: Azul". */
export const withoutSeparators = (name: string) =>
  normalizeString(name.replace(outerSeparators, '').replace(separatorsBetweenWords, ' '))

const split = (nombre: string) => nombre.trim().split(/\s+/)

/** How many words all the names begin with. */
function countCommonWords([first = [], ...others]: string[][]) {
  const isShared = (word: string, position: number) =>
    others.every((words) => words[position]?.toLowerCase() === word.toLowerCase())
  const end = first.findIndex((word, position) => !isShared(word, position))
  return end < 0 ? first.length : end
}

/**
 * What products have in common and what tells them apart: "Playera Básica - M" and "Playera Básica - XL"
 * are the sizes M and XL of "Playera Básica". There is one value for each name, in their order.
 */
export function detectCommonBaseAndAttributes(nombres: readonly string[]) {
  const names = nombres.map(split)
  const common = countCommonWords(names)
  const base = names[0]?.slice(0, common || undefined) ?? []
  const values = nombres.map(
    (nombre, index) => names[index]!.slice(common).join(' ').replace(outerSeparators, '') || nombre,
  )
  return {
    commonBaseName: base.join(' ').replace(outerSeparators, ''),
    suggestedAttributeName: nombres.length < 2 ? 'Modelo' : suggestAttribute(values),
    values,
  }
}

export interface VariantCandidateRow {
  nombre: string
  categoria: string
  /** Nothing when the row has no usable price. */
  precioPublico?: number
  /** Books with another author are no variants of each other. */
  autor?: string
  /** Where columns of their own say what tells it apart from others of the same name. */
  variante?: RowVariant
}

export interface RowVariant {
  /** The name of its product. */
  base: string
  /** What it has for each option: M for "Talla", Rojo for "Color". */
  values: Record<string, string>
  /** The product, where the shop has it already with other variants. */
  parentId?: string
}

/** New products that look like the variants of one. `Row` is whatever the caller knows about each. */
export interface VariantGroupSuggestion<Row extends VariantCandidateRow> {
  id: string
  /** A product that exists: they join its variants. */
  parentId?: string
  commonBaseName: string
  suggestedAttributeName: string
  /** Whether the group is to be made; the user decides. */
  enabled: boolean
  items: { variantValue: string; row: Row }[]
}

const SHORTEST_BASE = 4
/** Variants of one product cost much the same: beyond this ratio they only share a name. */
const WIDEST_PRICE_RATIO = 5

function suggestGroup<Row extends VariantCandidateRow>(rows: readonly Row[]) {
  const told = rows[0]?.variante
  if (told) {
    const { base, values, parentId } = told
    if (rows.length === 1 && !parentId) return undefined
    return {
      parentId,
      commonBaseName: base,
      suggestedAttributeName: Object.keys(values).join(' y '),
      enabled: true,
      items: rows.map((row) => ({ variantValue: variantSummary(row.variante!.values), row })),
    }
  }
  const { commonBaseName, suggestedAttributeName, values } = detectCommonBaseAndAttributes(
    rows.map((row) => row.nombre),
  )
  // A product named like the group itself is no variant of it.
  const items = rows.flatMap((row, index) => {
    const variantValue = values[index]!
    return variantValue.toLowerCase() === row.nombre.toLowerCase() ? [] : [{ variantValue, row }]
  })
  const distinct = new Set(items.map((item) => item.variantValue.toLowerCase()))
  const prices = items.map((item) => item.row.precioPublico ?? 0).filter((price) => price > 0)
  const [lowest, highest] = prices.reduce(
    ([low, high], price) => [Math.min(low, price), Math.max(high, price)],
    [Number.POSITIVE_INFINITY, 0],
  )
  return commonBaseName.length >= SHORTEST_BASE && distinct.size > 1 && highest <= lowest * WIDEST_PRICE_RATIO
    ? { commonBaseName, suggestedAttributeName, enabled: true, items }
    : undefined
}

/** Finds the groups among new products: same category, same author, same first two words, different endings. */
export async function detectVariantCandidatesFromRows<Row extends VariantCandidateRow>(
  rows: readonly Row[],
  now = Date.now(),
): Promise<VariantGroupSuggestion<Row>[]> {
  const alike = await groupInSlices(rows, (row) => {
    if (row.variante) return `= ${row.variante.parentId ?? withoutSeparators(row.variante.base)}`
    const words = split(row.nombre)
    if (words.length < 2) return false
    return normalizeString([row.categoria, ':::', row.autor ?? '', ':::', ...words.slice(0, 2)].join(' '))
  })
  alike.delete(false)
  const groups = await mapInSlices([...alike.values()], suggestGroup)
  return groups
    .filter((group) => group !== undefined)
    .map((group, index) => ({ id: `group_${index + 1}_${now}`, ...group }))
}
