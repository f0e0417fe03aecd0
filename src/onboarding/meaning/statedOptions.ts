import { searchable, wordsOf } from '../../lib/text'

/** What a column of a list says about one row, with the heading of that column: "Talla", "M". */
export interface StatedOption {
  name: string
  value: string
}

/** Headings that mean one thing: a list says "Talla" where the shop has written "Tamaño". */
const KINDS: [kind: string, heading: RegExp][] = [
  ['size', /^(talla|tamano|medida|numero)/],
  ['colour', /^color/],
  ['content', /^(capacidad|presentacion)/],
  ['flavour', /^sabor/],
  ['model', /^(modelo|diseno|estilo|variante|opcion)/],
  ['material', /^material/],
  ['maker', /^(marca|laboratorio|fabricante)\b/],
  ['unit', /^(unidad|u\.?m)\b/],
]

/** The kinds of the headings that were asked for: a list has few of them, and each of its rows asks. */
const kinds = new Map<string, string | undefined>()

function kindOf(heading: string): string | undefined {
  if (!kinds.has(heading)) {
    const text = searchable(heading)
    kinds.set(heading, KINDS.find(([, pattern]) => pattern.test(text))?.[0])
  }
  return kinds.get(heading)
}

/** Whether a heading is that of makers or units. They tell goods of one name apart only where sizes and colours don't. */
export const isUnitOrMaker = (heading: string) => ['maker', 'unit'].includes(kindOf(heading) ?? '')

/** Whether a column tells variants apart: sizes, colours, models. */
export const tellsVariants = (heading: string) => kindOf(heading) !== undefined && !isUnitOrMaker(heading)

export const isSize = (heading: string) => kindOf(heading) === 'size'

/** "Modelo" is also what options are called when nobody has named them. */
export const isUnnamed = (heading: string) => kindOf(heading) === 'model'

/** Whether two headings mean the same option. */
export const isSameOption = (one: string, other: string) =>
  searchable(one) === searchable(other) || (kindOf(one) !== undefined && kindOf(one) === kindOf(other))

/** Some values as their words, in whatever order they stand: "CH / Rojo" is "Rojo CH". */
export const wordsKey = (...values: string[]) => wordsOf(values.join(' ')).sort().join(' ')
