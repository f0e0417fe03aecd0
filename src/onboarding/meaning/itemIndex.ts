import { withoutSeparators } from '../../inventory/variantDetection'
import { groupBy } from '../../lib/groupBy'
import { mapInSlices } from '../../lib/slices'
import { normalizeString, withoutAccents } from '../../lib/text'
import { barcodeOf } from '../barcodes'
import type { KnownItem } from './knownItems'
import { wordsKey } from './statedOptions'

/** All orders of a few values; of many only their own. */
function ordersOf(values: readonly string[]): string[][] {
  if (values.length < 2 || values.length > 3) return [[...values]]
  return values.flatMap((value, place) =>
    ordersOf(values.filter((_, other) => other !== place)).map((rest) => [value, ...rest]),
  )
}

/**
 * A name without what lists often leave out or write otherwise: "AZUCAR" is "Azúcar", "Funda rosa" is "Funda - Rosa", "COCA COLA
 * 600ML" is "Coca-Cola 600 ml", 'Tubo 1/2"' is "Tubo 1/2".
 */
export const looseName = (name: string) =>
  withoutSeparators(
    withoutAccents(name.toLowerCase())
      // Remarks of a supplier: "*NUEVO PRECIO*".
      .replace(/\*[a-z !]+\*/g, ' ')
      // Inches: 1/2", 1/2 pulg.
      .replace(/(\d) ?(["”″]|''|pulg(adas?)?\b)/g, '$1 ')
      // Between two digits these signs are part of a number.
      .replace(/(\D|^)[-.,()]+|[-.,()]+(?!\d)/g, '$1 ')
      .replace(/\d(?=[a-z])|[a-z](?=\d)/g, '$& ')
      .replace(/ del? /g, ' '),
  )

/** The catalogue of a shop, to look up by code and name. */
export type ItemIndex = Awaited<ReturnType<typeof indexItems>>

export async function indexItems(items: readonly KnownItem[]) {
  const byId = new Map(items.map((item) => [item.id, item]))
  const productOf = (item: KnownItem) => byId.get(item.parentId ?? '') ?? item
  const variants = groupBy(
    items.filter((item) => productOf(item) !== item),
    (item) => item.parentId!,
  )
  const byCode = new Map<string, KnownItem[]>()
  const byName = new Map<string, KnownItem[]>()
  const byLooseName = new Map<string, KnownItem[]>()
  const byNameWords = new Map<string, KnownItem[]>()
  /** Names with some of the values of a variant: "Playera rojo" where there are several sizes. */
  const partialNames = new Set<string>()
  /** The loose names of products and values, which many variants share. */
  const parts = new Map<string, string>()
  const loosePart = (text: string) => {
    const part = parts.get(text) ?? looseName(text)
    parts.set(text, part)
    return part
  }
  const enter = (index: Map<string, KnownItem[]>, key: string, item: KnownItem) => {
    if (!key) return
    const others = index.get(key)
    if (!others) index.set(key, [item])
    else if (!others.includes(item)) others.push(item)
  }
  await mapInSlices(items, (item) => {
    enter(byCode, barcodeOf(item), item)
    enter(byName, normalizeString(item.nombre), item)
    const name = looseName(item.nombre)
    enter(byLooseName, name, item)
    if (productOf(item) === item) enter(byNameWords, wordsKey(name), item)
    if (!item.attributesSummary) return
    const product = productOf(item)
    const base = loosePart(product.nombre)
    // "Playera - CH / Rojo" may be called "Playera rojo CH", and a sack of "Arroz" is "Arroz 1 kg" elsewhere.
    for (const values of ordersOf(item.attributesSummary.split(' / ').map(loosePart))) {
      enter(byLooseName, [base, ...values].join(' '), item)
      for (let count = 1; count < values.length && product !== item; count++) {
        partialNames.add([base, ...values.slice(0, count)].join(' '))
      }
    }
  })
  /** The variants of a product by the words of their values. One product may have thousands. */
  const byWords = new Map<KnownItem, Map<string, KnownItem>>()
  const variantsByWords = (item: KnownItem) => {
    const known = byWords.get(item)
    if (known) return known
    const own = variants.get(item.id) ?? []
    const index = new Map(own.map((variant) => [wordsKey(variant.attributesSummary ?? ''), variant]))
    byWords.set(item, index)
    return index
  }
  return {
    /** The product that a variant belongs to; every other item itself. */
    productOf,
    variantsOf: (item: KnownItem): readonly KnownItem[] => variants.get(item.id) ?? [],
    byLegacyId: new Map(items.flatMap((item) => (item.legacyId ? [[item.legacyId, item] as const] : []))),
    withCode: (code: string): readonly KnownItem[] => byCode.get(code) ?? [],
    /** Those that are called exactly so, else those whose names differ from it by dashes and accents only. */
    named: (name: string): readonly KnownItem[] =>
      byName.get(normalizeString(name)) ?? byLooseName.get(looseName(name)) ?? [],
    /** All whose names differ from it by dashes and accents at most. */
    alike: (name: string): readonly KnownItem[] => byLooseName.get(looseName(name)) ?? [],
    /** The products that are called by these words, in whatever order. */
    withWords: (name: string): readonly KnownItem[] => byNameWords.get(wordsKey(looseName(name))) ?? [],
    /** Whether a name is that of a product with some of the values that tell its variants apart, but not all. */
    isPartialName: (name: string) => partialNames.has(looseName(name)),
    /** The variant of a product with these values, in whatever order. */
    findVariant: (item: KnownItem, values: readonly string[]) =>
      variantsByWords(item).get(wordsKey(...values)),
  }
}
