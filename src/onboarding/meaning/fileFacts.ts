import { suggestAttribute } from '../../inventory/variantDetection'
import { groupBy } from '../../lib/groupBy'
import { wordsOf } from '../../lib/text'
import { type ItemIndex, looseName } from './itemIndex'
import type { KnownItem } from './knownItems'
import { type Row, variantValues } from './naming'
import { wordsKey } from './statedOptions'

/** Whether a code is one that makers print on their goods. Shorter ones are numbers of the shop, or of a supplier. */
export const isPrinted = (code: string) => /^\d{8,}$/.test(code)

/** The numbers of a name: "1/2" of "Tubo PVC 1/2". */
const numbersIn = (name: string) => name.match(/\d+([.,/]\d+)*/g)?.join(' ')

/** Its other words, "blanco" and "blanca" as one. */
const plainWords = (name: string) =>
  wordsOf(name).flatMap((word) => (/\d/.test(word) ? [] : word.replace(/o$/, 'a')))

/** The words that some others have in no form: "past" is short for "pasta". */
const wordsWithout = (words: readonly string[], others: readonly string[]) =>
  words.filter((word) => !others.some((other) => other.startsWith(word) || word.startsWith(other)))

const isSizeOrColour = (word: string) => suggestAttribute([word]) !== 'Modelo'

/**
 * Whether two names may be those of one article: "Past. Colgate" and "Pasta dental Colgate", but neither "Pasta Crest" nor another
 * size or colour.
 */
export function isSimilar(one: string, other: string): boolean {
  if (looseName(one) === looseName(other)) return true
  const [number, otherNumber] = [numbersIn(one), numbersIn(other)]
  if (number && otherNumber && number !== otherNumber) return false
  const [fewer = [], more = []] = [one, other].map(plainWords).sort((a, b) => a.length - b.length)
  const own = wordsWithout(fewer, more)
  if (own.some(isSizeOrColour) && wordsWithout(more, fewer).some(isSizeOrColour)) return false
  const isLong = (word: string) => word.length > 2
  return own.filter(isLong).length * 2 < fewer.filter(isLong).length
}

/**
 * Whether most numbers of a file stand for something else in the shop. Every supplier has a number 1, and who adds a row to his
 * list often counts anew.
 */
function countsAnew(rows: readonly Row[], shop: ItemIndex): boolean {
  const areWrong = rows.flatMap(({ code, nombre }) => {
    const items = isPrinted(code) ? [] : shop.withCode(code)
    if (!items.length) return []
    const own = items.flatMap((item) => [shop.productOf(item), item])
    const called = shop.named(nombre)
    return called.length
      ? !called.some((item) => own.includes(item))
      : !own.some((item) => isSimilar(item.nombre, nombre))
  })
  const wrong = areWrong.filter(Boolean).length
  return wrong > 1 && wrong * 2 >= areWrong.length
}

/** What the rows of a file say together about their codes and sizes. */
export function describeFile(rows: readonly Row[], shop: ItemIndex) {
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
  /** By the names of goods the words that tell them apart where no size or colour does. */
  const tellingWords = new Map<string, Set<string>>()
  for (const { nombre, opciones = [] } of rows) {
    const telling = opciones.filter(({ tells }) => tells)
    if (!telling.length) continue
    const name = looseName(nombre)
    const words = tellingWords.get(name) ?? new Set()
    for (const { value } of telling) for (const word of wordsOf(value)) words.add(word)
    tellingWords.set(name, words)
  }
  return {
    countsAnew: countsAnew(rows, shop),
    /** What an article of this name and code costs in the file, if other rows have this code, too. */
    priceOf: (code: string, nombre: string) =>
      prices.size ? prices.get(`${code} ${looseName(nombre)}`) : undefined,
    /** Whether several sizes or colours have this code. */
    isShared: (code: string) => shared.has(code),
    /** Whether the words that tell goods of this name apart in the file are among those of some variants. */
    knowsVariants: (nombre: string, variants: readonly KnownItem[]) => {
      const words = tellingWords.get(looseName(nombre))
      return variants.some(({ attributesSummary }) =>
        wordsOf(attributesSummary ?? '').some((word) => words?.has(word)),
      )
    },
    /** Whether the file has an article of this name with this size and colour. */
    hasSize: (nombre: string, size: string) => sizes.has(`${looseName(nombre)} ${wordsKey(size)}`),
  }
}

export type FileFacts = ReturnType<typeof describeFile>
