import { DEFAULT_OPTION } from '../../inventory/variantAttributes'
import { groupBy } from '../../lib/groupBy'
import { mapInSlices } from '../../lib/slices'
import { wordsOf } from '../../lib/text'
import { barcodeOf, isIsbn } from '../barcodes'
import { type ItemIndex, indexItems, looseName } from './itemIndex'
import type { KnownItem } from './knownItems'
import { isSameOption, isSize, isUnnamed, type StatedOption, tellsVariants, wordsKey } from './statedOptions'

/** What a row of a price list, or an entry of another app's file, says about the article that it means. */
export interface Naming {
  /** The id that the other app gave it. */
  legacyId?: string
  nombre: string
  codigoBarras?: string
  precioPublico?: number
  marca?: string
  autor?: string
  editorial?: string
  /** What stands in its other columns. */
  opciones?: readonly StatedOption[]
}

export type Meaning =
  /** This product, variant or service. */
  | { kind: 'known'; item: KnownItem; by: 'id' | 'barcode' | 'name' }
  /** A variant that this product doesn't have yet, with its value of each option. */
  | { kind: 'newVariant'; product: KnownItem; values: Record<string, string> }
  /** A product that the shop doesn't have. */
  | { kind: 'new' }
  /** Nothing that could be told for sure. The reason completes a sentence that begins with the name. */
  | { kind: 'unclear'; reason: string }

/**
 * Decides which article each row of a file means. This is the only place that does, for price lists and for the data of
 * another app: what a row doesn't name for sure must not change. `findMeanings.test.ts` has the rules as two tables.
 */
export async function findMeanings(
  namings: readonly Naming[],
  items: readonly KnownItem[],
  onProgress?: (done: number) => void,
): Promise<Meaning[]> {
  if (!items.length) return namings.map(() => ({ kind: 'new' }))
  const shop = await indexItems(items)
  const rows = await mapInSlices(namings, (naming): Row => ({ ...naming, code: barcodeOf(naming) }))
  const file = describeFile(rows, shop)
  /** The code that the file has for each item, as far as it has one. */
  const codes = new Map<string, string>()
  /** The products of which the file names single variants by their codes. */
  const parted = new Set<KnownItem>()
  const note = (meaning: Meaning | undefined, { code }: Row) => {
    if (meaning?.kind !== 'known' || !code) return meaning
    if (!codes.has(meaning.item.id)) codes.set(meaning.item.id, code)
    if (meaning.by === 'barcode' && meaning.item.parentId) parted.add(shop.productOf(meaning.item))
    return meaning
  }
  // All codes first: what another row only calls by its name may be the article of a later one.
  const sure = await mapInSlices(rows, (row) => note(findById(shop, row) ?? findByCode(shop, file, row), row))
  return mapInSlices(
    rows,
    (row, index) => {
      const found = sure[index] ?? findByName(shop, file, row)
      if (found.kind === 'known' && found.by === 'name' && isSimple(shop, found.item)) {
        // Two codes are two products, also where both have one name.
        const code = codes.get(found.item.id)
        if (code && row.code && code !== row.code) return { kind: 'new' }
      }
      if (found.kind === 'known' && found.by === 'name' && parted.has(found.item) && row.code) {
        // Beside the codes of its variants this is that of another one.
        return UNKNOWN_VARIANT
      }
      note(found, row)
      const service = found.kind === 'new' && shop.withCode(row.code).find((item) => item.isService)
      return service ? { kind: 'unclear', reason: `su código es el de "${service.nombre}"` } : found
    },
    onProgress,
  )
}

/** A row with its barcode in the form in which barcodes are compared. */
type Row = Naming & { code: string }

const isSimple = (shop: ItemIndex, item: KnownItem) =>
  !item.isService && !item.parentId && !shop.variantsOf(item).length

const UNKNOWN_VARIANT: Meaning = { kind: 'unclear', reason: 'no dice cuál de sus variantes es' }

/** Whether a code is one that makers print on their goods. Shorter ones are numbers of the shop, or of a supplier. */
const isPrinted = (code: string) => /^\d{8,}$/.test(code)

/** Whether two names may be those of one article: "Past. Colgate" and "Pasta dental Colgate", but not "Pasta Crest". */
function isSimilar(one: string, other: string): boolean {
  const [fewer, more] = [one, other]
    .map((name) => wordsOf(name).filter((word) => /[a-z]{3}/.test(word)))
    .sort((a, b) => a.length - b.length)
  const shared = fewer!.filter((word) =>
    more!.some((longer) => longer.startsWith(word) || word.startsWith(longer)),
  )
  return shared.length * 2 > fewer!.length || looseName(one) === looseName(other)
}

/**
 * How many numbers of a file stand for something else in the shop. Every supplier has a number 1, and who adds a row to his list
 * often counts anew. One alone is a product that has another name by now.
 */
function countWrongNumbers(rows: readonly Row[], shop: ItemIndex): 'few' | 'some' | 'most' {
  const areWrong = rows.flatMap(({ code, nombre }) => {
    const items = isPrinted(code) ? [] : shop.withCode(code)
    const [product, ...others] = new Set(items.map(shop.productOf))
    if (!product) return []
    const own = [product, ...items]
    const called = shop.named(nombre)
    if (others.length || called.length) return !!others.length || !called.some((item) => own.includes(item))
    return !own.some((item) => isSimilar(item.nombre, nombre))
  })
  const wrong = areWrong.filter(Boolean).length
  if (wrong < 2) return 'few'
  return wrong * 2 < areWrong.length ? 'some' : 'most'
}

/** What the rows of a file say together about their codes and sizes. */
function describeFile(rows: readonly Row[], shop: ItemIndex) {
  const wrongNumbers = countWrongNumbers(rows, shop)
  const names = new Set(rows.map(({ nombre }) => looseName(nombre)))
  const prices = new Map<string, number>()
  const shared = new Set<string>()
  for (const [code, group] of groupBy(rows, (row) => row.code)) {
    if (!code || group.length < 2) continue
    for (const { nombre, precioPublico } of group) {
      const name = `${code} ${looseName(nombre)}`
      if (precioPublico && !prices.has(name)) prices.set(name, precioPublico)
    }
    if (new Set(group.map((row) => wordsKey(...variantValues(row)))).size > 1) shared.add(code)
  }
  const sizes = new Set(
    rows.flatMap((row) => {
      const values = variantValues(row)
      return values.length ? `${looseName(row.nombre)} ${wordsKey(...values)}` : []
    }),
  )
  return {
    wrongNumbers,
    hasName: (nombre: string) => names.has(looseName(nombre)),
    /** What an article of this name and code costs in the file, if other rows have this code, too. */
    priceOf: (code: string, nombre: string) =>
      prices.size ? prices.get(`${code} ${looseName(nombre)}`) : undefined,
    /** Whether several sizes or colours have this code. */
    isShared: (code: string) => shared.has(code),
    /** Whether the file has an article of this name with this size and colour. */
    hasSize: (nombre: string, size: string) => sizes.has(`${looseName(nombre)} ${wordsKey(size)}`),
  }
}

type FileFacts = ReturnType<typeof describeFile>

const variantValues = ({ opciones = [] }: Naming) =>
  opciones.filter(({ name }) => tellsVariants(name)).map(({ value }) => value)

const findById = (shop: ItemIndex, { legacyId }: Naming): Meaning | undefined => {
  const item = legacyId ? shop.byLegacyId.get(legacyId) : undefined
  return item && { kind: 'known', item, by: 'id' }
}

/** An entry with an id isn't an article that another entry has given its own. */
const isFree =
  ({ legacyId }: Naming) =>
  (item: KnownItem) =>
    !legacyId || !item.legacyId

function findByCode(shop: ItemIndex, file: FileFacts, row: Row): Meaning | undefined {
  const { code, precioPublico } = row
  const found = code ? shop.withCode(code).filter(isFree(row)) : []
  if (!found.length) return undefined
  const ownNames = (items: readonly KnownItem[]) =>
    items.flatMap((item) => [item.nombre, shop.productOf(item).nombre])
  /** Whether the name of the row is that of one of these articles, or of their product. */
  const isCalled = (items: readonly KnownItem[]) => {
    const names = ownNames(items).map(looseName)
    return namesOf(row).some((name) => names.includes(looseName(name)))
  }
  const products =
    found.length > 1 ? [...groupBy(found, shop.productOf)] : [[shop.productOf(found[0]!), found] as const]
  /** Whether the code tells what is meant, whatever the name. */
  const isSure = () =>
    isPrinted(code) ||
    file.wrongNumbers === 'few' ||
    (file.wrongNumbers === 'some' &&
      !shop.named(row.nombre).length &&
      ownNames(found).every((name) => isSimilar(name, row.nombre) || !file.hasName(name)))
  // Else, and where several products share a code, the name decides.
  const [meant, ...others] =
    products.length === 1 && isSure() ? products : products.filter(([, items]) => isCalled(items))
  if (!meant || others.length) return undefined
  const [product, items] = meant
  // Something else has this code by mistake: the file has it for the article itself, too, at another price.
  const prices = ownNames(items).flatMap((name) => file.priceOf(code, name) ?? [])
  const isOtherPrice = precioPublico && prices.length && !prices.includes(precioPublico)
  if (isOtherPrice && !isCalled(items)) return undefined
  const variants = items.filter((item) => item !== product)
  const only = variants.length === 1 && !file.isShared(code) ? variants[0] : undefined
  return chooseVariant(shop, file, product, row, 'barcode', only)
}

/** How the article of a row may be called: with what its columns say, or without. */
function namesOf(row: Naming): string[] {
  const opciones = row.opciones ?? []
  if (!opciones.length) return [row.nombre]
  const values = variantValues(row)
  const others = opciones.filter(({ name }) => !tellsVariants(name)).map(({ value }) => value)
  return [
    ...others.map((other) => [row.nombre, ...values, other].join(' ')),
    ...(values.length ? [[row.nombre, ...values].join(' ')] : []),
    row.nombre,
  ]
}

function findByName(shop: ItemIndex, file: FileFacts, row: Row): Meaning {
  const found = namesOf(row)
    .map((name) => shop.named(name).filter(isFree(row)))
    .find(({ length }) => length > 0)
  if (!found) return shop.isPartialName(row.nombre) ? UNKNOWN_VARIANT : { kind: 'new' }
  if (isIsbn(row) && !shop.withCode(row.code).length) {
    // Another edition has another ISBN.
    const books = found.filter((item) => !isIsbn(item) && compareMakers(item, row) !== 'other')
    return books.length === 1 ? { kind: 'known', item: books[0]!, by: 'name' } : { kind: 'new' }
  }
  const meant = found.length > 1 ? found.filter((item) => compareMakers(item, row) === 'same') : found
  const [item, ...others] = meant
  if (!item || others.length) return { kind: 'unclear', reason: 'hay varios con ese nombre' }
  return item === shop.productOf(item)
    ? chooseVariant(shop, file, item, row, 'name')
    : { kind: 'known', item, by: 'name' }
}

/** Whether brand, author and publisher of an article are those of a row, as far as both are known. */
function compareMakers(item: KnownItem, row: Naming): 'same' | 'other' | 'unknown' {
  const fields = ['marca', 'autor', 'editorial'] as const
  const both = fields.filter((field) => item[field] && row[field])
  // "García Márquez, Gabriel" and "Gabriel García Márquez", "Porrúa" and "Editorial Porrúa" are the same.
  const isSame = (field: (typeof fields)[number]) => {
    const [fewer, more] = [wordsOf(item[field]), wordsOf(row[field]!)].sort((a, b) => a.length - b.length)
    return fewer!.every((word) => more!.includes(word))
  }
  if (!both.every(isSame)) return 'other'
  return both.length ? 'same' : 'unknown'
}

/** Which variant of a product a row means, if the product has some. `coded` is the only one with the code of the row. */
function chooseVariant(
  shop: ItemIndex,
  file: FileFacts,
  product: KnownItem,
  row: Row,
  by: 'barcode' | 'name',
  coded?: KnownItem,
): Meaning {
  const variants = shop.variantsOf(product)
  if (!variants.length) {
    const values = by === 'name' || file.isShared(row.code) ? findOtherSize(file, product, row) : undefined
    return values ? { kind: 'newVariant', product, values } : { kind: 'known', item: product, by }
  }
  const stated = statedValues(shop, product, row)
  const named =
    stated === 'none' || stated === 'some' ? undefined : shop.findVariant(product, Object.values(stated))
  if (coded) {
    return named && named !== coded
      ? { kind: 'unclear', reason: `su código es el de "${coded.nombre}"` }
      : { kind: 'known', item: coded, by }
  }
  if (named) return { kind: 'known', item: named, by }
  if (stated === 'none') return { kind: 'known', item: product, by }
  if (stated === 'some') return UNKNOWN_VARIANT
  return namesSeveral(shop, product, stated)
    ? { kind: 'unclear', reason: 'nombra varias de sus variantes' }
    : { kind: 'newVariant', product, values: stated }
}

/** Whether a row has several sizes at once that a product has one by one: "CH-M-G". */
const namesSeveral = (shop: ItemIndex, product: KnownItem, stated: Record<string, string>) =>
  Object.entries(stated).some(([name, value]) => {
    const sizes = isSize(name) ? value.split(/\s*[-,/]\s*|\s+[ay]\s+/) : []
    const hasVariant = (size: string) =>
      shop.findVariant(product, Object.values({ ...stated, [name]: size })) !== undefined
    return sizes.length > 1 && sizes.every(hasVariant)
  })

/**
 * The size and colour of a row, where its product has none but the ones that it came with, and the file lists these, too: a
 * shop had one model of a cover, and gets another.
 */
function findOtherSize(file: FileFacts, { attributesSummary, isKit, isService }: KnownItem, row: Row) {
  const sizes = (row.opciones ?? []).filter(({ name }) => tellsVariants(name))
  if (isKit || isService || attributesSummary?.split(' / ').length !== sizes.length) return undefined
  const isSame = wordsKey(attributesSummary) === wordsKey(...variantValues(row))
  if (isSame || !file.hasSize(row.nombre, attributesSummary)) return undefined
  return Object.fromEntries(sizes.map(({ name, value }) => [name, value]))
}

/** The value that a row has for each option of a product; "some" where it lacks one, "none" where it says nothing of them. */
function statedValues(
  shop: ItemIndex,
  product: KnownItem,
  row: Naming,
): Record<string, string> | 'some' | 'none' {
  const opciones = row.opciones ?? []
  const options = product.options.length ? product.options : [{ name: DEFAULT_OPTION, values: [] }]
  const found = options.flatMap((option) => {
    const same = opciones.find(({ name }) => isSameOption(name, option.name))
    return same ? [[option.name, same.value] as const] : []
  })
  if (found.length === options.length) return Object.fromEntries(found)

  const values = variantValues(row)
  if (!values.length) return found.length ? 'some' : 'none'
  // Older versions have put all columns into one option: "Modelo: CH Rojo".
  const [option, ...others] = options
  if (others.length) return 'some'
  const joined = { [option!.name]: values.join(' ') }
  if (shop.findVariant(product, values)) return joined
  const isUnnamedOption =
    isUnnamed(option!.name) || (values.length === 1 && opciones.some(({ name }) => isUnnamed(name)))
  if (!isUnnamedOption) return 'some'
  const isShorter = shop
    .variantsOf(product)
    .every(
      ({ attributesSummary }) => wordsOf(attributesSummary ?? '').length > wordsOf(values.join(' ')).length,
    )
  return isShorter ? 'some' : joined
}
