/** The form in which names are compared: case, outer blanks and doubled blanks make no difference. */
export const normalizeString = (text: string) => text.trim().toLowerCase().replace(/\s+/g, ' ')

export const withoutAccents = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')

/** The form in which texts are searched: accents make no difference either, and people on phones leave them out. */
export const searchable = (text: string) => withoutAccents(normalizeString(text))

/** The items with a text that holds what somebody types to find them; all of them while nothing is typed. */
export function findIn<Item>(
  items: readonly Item[],
  typed: string,
  textsOf: (item: Item) => (string | null | undefined)[],
): readonly Item[] {
  const sought = searchable(typed)
  return sought ? items.filter((item) => searchable(textsOf(item).join('|')).includes(sought)) : items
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
export const counted = (count: number, one: string, many: string) => `${count} ${count === 1 ? one : many}`
