import { parseAmount } from '../../../lib/amounts'
import { withoutAccents } from '../../../lib/text'
import type { Cell } from './spreadsheet'

/** The headings are looked for in so many rows: above them may stand the name of the shop, a date, a branch. */
const LONGEST_TITLE = 15

/** So many rows are enough to tell what a column holds. */
const SAMPLE = 50

/**
 * How columns are called. Products may begin with some of these words, like "Marca texto": those count only where they stand
 * alone.
 */
const HEADING =
  /^(?:(codigo|clave|sku|nombre|descripcion|precio|costo|stock|existencia|cantidad)(?:es|s)?\b|(producto|articulo|marca|categoria|subcategoria|departamento|color|talla|modelo|unidad|ubicacion|proveedor|editorial|autor)(?:es|s)?(?: de.*| ?[^\w\s].*)?$)/

/** What headings are often shortened to, or called alone, and what they mean. */
const SHORT_HEADINGS: [short: RegExp, meaning: string][] = [
  [/\bvta\b\.?/, 'venta'],
  // "Último costo", "NUEVO PRECIO".
  [/^(nuevo|ult(?:imo)?\.?) ((?:precio|costo).*)/, '$2 $1'],
  // "PVP", and what medicines may cost at most, "P.M.P.".
  [/^p\.?\s?[vm]\.?\s?p\b\.?/, 'precio venta'],
  [
    /^p(\.\s*|\s+)(?=(de )?(venta|publico|pub|menudeo|mayoreo|compra|costo|dist|distribuidor|farmacia|sugerido|catalogo|max|lista|neto|unit|unitario)\b)/,
    'precio ',
  ],
  [/^(?=(venta|publico|menudeo|mayoreo)( (actual|nuevo))?\W*$)/, 'precio '],
  [/^(piezas|pzas?|pz|cant)(?=\W*$)/, 'cantidad'],
  [/^exist(?=\W*$)/, 'existencia'],
  [/^(titulo|servicios?|medicamentos?|concepto|mercancia|refaccion(es)?)(?=\W*$)/, 'nombre'],
  [/^p\.?\s?u(?=\W*$)/, 'precio'],
  [/^inv(entario)?\b\.?(?=( (inicial|actual|final))?\W*$)/, 'existencia'],
  [/^(depto|dpto)\b\.?/, 'departamento'],
  [/^estante(?=\W*$)/, 'ubicacion'],
  [/^(isbn|ean|upc)(?![a-z])/, 'codigo de barras'],
  [/^cod\b\.?/, 'codigo'],
  [/^(cve|(n[o°º]|num|numero)\.?\s?(de )?parte)\b/, 'clave'],
]

/** A heading in small letters without accents, and in full words: "precio venta" for "P. VENTA". */
export const spellOut = (cell: Cell | undefined): string =>
  SHORT_HEADINGS.reduce(
    (heading, [short, meaning]) => heading.replace(short, meaning),
    withoutAccents(textOf(cell).toLowerCase()),
  )

/** The word by which a column is called: "codigo" of "CÓDIGOS DE BARRAS". Nothing where none is known. */
export function headingWord(cell: Cell | undefined): string | undefined {
  const [, begin, whole] = HEADING.exec(spellOut(cell)) ?? []
  return begin ?? whole
}

const textOf = (cell: Cell | undefined) => String(cell ?? '').trim()
export const isFilled = (cell: Cell | undefined) => textOf(cell) !== ''
/** A row without the empty cells at its end. */
export const trimRow = (row: readonly Cell[]) => row.slice(0, row.findLastIndex(isFilled) + 1)
const isNumber = (cell: Cell | undefined) => parseAmount(textOf(cell)) !== undefined
const isHeading = (cell: Cell | undefined) => headingWord(cell) !== undefined

/** What the column with the names of the goods is called. */
const OF_NAMES = ['producto', 'articulo', 'nombre', 'descripcion']

/** Whether a row has the headings of a table: one for the names of its goods, another that we know, and no number. */
export function beginsTable(row: readonly Cell[]): boolean {
  // Nearly all rows are goods, and have numbers. With a colon it is a remark: "Nombre: Ferretería Luna", "Código: F-12".
  if (row.some((cell) => isNumber(cell) || textOf(cell).includes(':'))) return false
  const words = row.flatMap((cell) => headingWord(cell) ?? [])
  return words.length > 1 && words.some((word) => OF_NAMES.includes(word))
}

const count = (row: Cell[] | undefined, test: (cell: Cell) => boolean) => row?.filter(test).length ?? 0

/** Whether a row is a product and no heading: in columns of numbers it holds only numbers itself. */
function isProduct(row: Cell[], below: Cell[][]) {
  const numeric = row.flatMap((cell, column) =>
    isFilled(cell) && below.some((other) => isNumber(other[column])) ? isNumber(cell) : [],
  )
  return numeric.length > 0 && numeric.every(Boolean)
}

/** The place of the headings: the row with most words that we know, or else the first row that is as wide as a table. */
function findHeadings(rows: Cell[][], first: number) {
  const top = rows.slice(first, first + LONGEST_TITLE)
  // Other tables below it may have more columns, and a title above it may sound like headings.
  const table = top.findIndex((row, place) => beginsTable(row) && !beginsTable(top[place + 1] ?? []))
  if (table >= 0) return first + table
  const known = top.map((row) => count(row, isHeading))
  const most = Math.max(...known)
  if (most > 0) return first + known.indexOf(most)
  const widths = rows
    .slice(first, first + SAMPLE)
    .map((row) => count(row, isFilled))
    .filter(Boolean)
    .sort((a, b) => a - b)
  const isWide = widths[widths.length >> 1]! > 1
  const wide = isWide ? first + top.findIndex((row) => count(row, isFilled) > 1) : first
  return wide > first && isProduct(rows[wide]!, rows.slice(wide + 1, wide + SAMPLE)) ? first : wide
}

/** Whether the headings take two rows, as where "PRECIOS" stands above both "Público" and "Mayoreo". */
function isSecondRow(upper: Cell[], lower: Cell[], below: Cell[][]) {
  return (
    lower.some((_, column) => isFilled(lower[column]) && !isFilled(upper[column])) &&
    upper.some((_, column) => isFilled(upper[column]) && !isFilled(lower[column])) &&
    !lower.some(isNumber) &&
    below.some((row) => row.some((cell, column) => isFilled(lower[column]) && isNumber(cell)))
  )
}

/** One row of headings made of two: "PRECIOS Público". */
function joinHeadings(upper: Cell[], lower: Cell[]): Cell[] {
  let group: Cell = null
  return Array.from({ length: Math.max(upper.length, lower.length) }, (_, column) => {
    if (isFilled(upper[column])) group = upper[column]!
    const name = lower[column] ?? null
    return isFilled(name) ? [group, name].filter(isFilled).join(' ') : (upper[column] ?? null)
  })
}

export interface Headings {
  header: Cell[]
  /** The place of the row that they stand in, or the first of two. */
  at: number
  /** The place of the first product. */
  start: number
}

/** The headings that stand in a row, or in this and the next one. */
export function readHeadings(rows: readonly Cell[][], at: number): Headings {
  const [header = [], next = [], ...others] = rows.slice(at, at + SAMPLE)
  return isSecondRow(header, next, others)
    ? { header: joinHeadings(header, next), at, start: at + 2 }
    : { header, at, start: at + 1 }
}

/** The headings of the first table of a sheet. */
export function readFirstHeadings(rows: Cell[][]): Headings {
  const first = rows.findIndex((row) => row.some(isFilled))
  if (first < 0) return { header: [], at: 0, start: rows.length }
  const at = findHeadings(rows, first)
  const header = rows[at]!
  if (count(header, isHeading) === 0 && isProduct(header, rows.slice(at + 1, at + SAMPLE))) {
    throw new Error('La primera fila del archivo debe tener los nombres de las columnas.')
  }
  return readHeadings(rows, at)
}
