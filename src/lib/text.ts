import { localPhone } from './phone'
import { formatQuantity } from './quantities'

/** The form in which names are compared: case, outer blanks and doubled blanks make no difference. */
export const normalizeString = (text: string) => text.trim().toLowerCase().replace(/\s+/g, ' ')

export const isSameName = (one: string, other: string) => normalizeString(one) === normalizeString(other)

export const withoutAccents = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')

/** The form in which texts are searched: accents make no difference either, and people on phones leave them out. */
export const searchable = (text: string) => withoutAccents(normalizeString(text))

/** A text with a blank in place of each sign: few people know whether it is "X-20", "X 20" or "X/20". */
const withoutSigns = (text: string) => searchable(text).replace(/[^a-z0-9]/g, ' ')

const NUMBER = /^[\d\s()+.-]+/

/** The digits of the number that a text begins with: "442 555 0134 (casa)" gives "4425550134". */
const numberIn = (text: string) => text.match(NUMBER)?.[0].replace(/\D/g, '') ?? ''

/** What somebody types to find something. Lists in memory (`findIn`) and queries (`textMatch`) look for the same. */
export interface TypedSearch {
  /** The whole text. */
  text: string
  /** Its words, each without signs around it. All of them must be found, in any order. */
  words: { text: string; digits?: string }[]
  /** The digits of the whole text if that is a telephone number: people put the blanks in it anywhere. */
  phone?: string
}

export function parseSearch(typed: string): TypedSearch {
  const text = searchable(typed)
  const words = text.split(' ').map((word) => word.replace(/^[^a-z0-9]+|[^a-z0-9]+$/g, ''))
  const digits = typed.match(NUMBER)?.[0] === typed ? localPhone(typed) : ''
  return {
    text,
    words: [...new Set(words)].filter(Boolean).map((word) => ({
      text: word,
      digits: /^[\d().+-]+$/.test(word) ? word.replace(/\D/g, '') : undefined,
    })),
    phone: digits.length > 2 ? digits : undefined,
  }
}

/**
 * The items in whose texts each word of a search is found; all items while nothing is typed. Those that hold the whole
 * search come first. Of telephone numbers only the digits are compared.
 */
export function findIn<Item>(
  items: readonly Item[],
  typed: string,
  textsOf: (item: Item) => (string | null | undefined)[],
): readonly Item[] {
  const { text, words, phone } = parseSearch(typed)
  if (!text) return items
  const whole = withoutSigns(text)
  const sought = words.map(({ text, digits }) => ({ text: withoutSigns(text), digits }))
  const first: Item[] = []
  const others: Item[] = []
  for (const item of items) {
    const given = textsOf(item).filter((text) => !!text) as string[]
    const texts = given.map(withoutSigns).join('|')
    const numbers = given.map(numberIn).join('|')
    if (texts.includes(whole) || (phone && numbers.includes(phone))) first.push(item)
    else if (
      sought.every(({ text, digits }) => texts.includes(text) || (digits && numbers.includes(digits)))
    ) {
      others.push(item)
    }
  }
  return [...first, ...others]
}

/** The bare words of a text: "Papelería / Oficina" gives "papeleria" and "oficina". */
export const wordsOf = (text: string): string[] =>
  withoutAccents(text.toLowerCase()).match(/[a-z0-9]+/g) ?? []

const names = new Intl.Collator('es', { numeric: true, sensitivity: 'base' })

/** The order in which people look for something: "Estante 2" before "estante 10". */
export const byName = (a: { nombre: string }, b: { nombre: string }) => names.compare(a.nombre, b.nombre)

/** The texts of a form without the blanks around them. */
export const trimmed = <Texts extends Record<string, string | undefined>>(texts: Texts): Texts =>
  Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, text?.trim()])) as Texts

/** "1 venta", "2 ventas". */
export const counted = (count: number, one: string, many: string) =>
  `${formatQuantity(count)} ${count === 1 ? one : many}`

/** "ventas, gastos y cortes". Where there are more than `most`, the others are only counted: "ventas, gastos y 3 más". */
export function enumerate(parts: readonly string[], most = parts.length): string {
  const others = parts.length - most
  const named = others > 0 ? [...parts.slice(0, most), `${others} más`] : parts
  return [named.slice(0, -1).join(', '), ...named.slice(-1)].filter(Boolean).join(' y ')
}
