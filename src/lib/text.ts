import { localPhone } from './phone'
import { formatQuantity } from './quantities'

/** The form in which names are compared: case, outer blanks and doubled blanks make no difference. */
export const normalizeString = (text: string) => text.trim().toLowerCase().replace(/\s+/g, ' ')

export const withoutAccents = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')

/** The form in which texts are searched: accents make no difference either, and people on phones leave them out. */
export const searchable = (text: string) => withoutAccents(normalizeString(text))

const NUMBER = /^[\d\s()+.-]+/

/** The digits of the number that a text begins with: "442 555 0134 (casa)" gives "4425550134". */
const numberIn = (text: string) => text.match(NUMBER)?.[0].replace(/\D/g, '') ?? ''

/**
 * The items with a text that holds what somebody types to find them; all of them while nothing is typed. Of numbers only
 * the digits count: everybody puts the blanks of a telephone number elsewhere.
 */
export function findIn<Item>(
  items: readonly Item[],
  typed: string,
  textsOf: (item: Item) => (string | null | undefined)[],
): readonly Item[] {
  const sought = searchable(typed)
  if (!sought) return items
  const digits = typed.match(NUMBER)?.[0] === typed ? localPhone(typed) : ''
  return items.filter((item) => {
    const texts = textsOf(item)
    if (searchable(texts.join('|')).includes(sought)) return true
    return digits.length > 2 && texts.some((text) => text && numberIn(text).includes(digits))
  })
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
