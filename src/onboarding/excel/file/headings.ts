import { parseAmount } from '../../../lib/amounts'
import { withoutAccents, wordsOf } from '../../../lib/text'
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
  [/^(titulo|servicios?|medicamentos?|concepto|mercancia|prendas?|refaccion(es)?)(?=\W*$)/, 'nombre'],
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
  SHORT_HEADINGS.reduce((heading, [short, meaning]) => heading.replace(short, meaning), lowerCase(cell))

/** The word by which a column is called: "codigo" of "CÓDIGOS DE BARRAS". Nothing where none is known. */
export function headingWord(cell: Cell | undefined): string | undefined {
  const [, begin, whole] = HEADING.exec(spellOut(cell)) ?? []
  return begin ?? whole
}

/** What people read in a cell. */
export const textOf = (cell: Cell | undefined) => String(cell ?? '').trim()
const lowerCase = (cell: Cell | undefined) => withoutAccents(textOf(cell).toLowerCase())
export const isFilled = (cell: Cell | undefined) => textOf(cell) !== ''
/** A row without the empty cells at its end. */
export const trimRow = (row: readonly Cell[]) => row.slice(0, row.findLastIndex(isFilled) + 1)
const isNumber = (cell: Cell | undefined) => parseAmount(textOf(cell)) !== undefined
const isHeading = (cell: Cell | undefined) => headingWord(cell) !== undefined
export const isAmountHeading = (cell: Cell | undefined) =>
  ['precio', 'costo', 'cantidad', 'existencia', 'stock'].includes(headingWord(cell) ?? '')

/** Whether a heading is that of the names of goods. Goods themselves may be "Artículos de papelería". */
export const isNameHeading = (cell: Cell | undefined) =>
  /^(producto|articulo|nombre|descripcion)(es|s)?( del? (producto|articulo)s?)?\W*$/.test(lowerCase(cell))

/** Headings of prices and costs. With other words they are remarks: "Precio por confirmar", "Precio de oferta". */
const PRICE_HEADING = new RegExp(
  `^(precio|costo)s?(\\W+(${[
    'de|del|a|al|la|en|por|x|con|c|sin|s|mas|y',
    'venta|compra|publico|pub|cliente|menudeo|mostrador|proveedor|dist|distribuidor|max',
    'lista|neto|final|actual|nuevo|ultimo|promedio|sugerido|catalogo|unitario|unit|u|iva|mxn?|pesos|\\d+',
    'unidad|pieza|pza?|kilo|kg|litro|lt|metro|mt',
  ].join('|')}))*\\W*$`,
)

/** "Nombre: Ferretería Luna". A colon may also end a heading. */
const isRemark = (cell: Cell) => /:\s*\S/.test(textOf(cell))

const count = (row: Cell[] | undefined, test: (cell: Cell) => boolean) => row?.filter(test).length ?? 0

/** Whether a row is a product and no heading: in columns of numbers it holds only numbers itself. */
function isProduct(row: Cell[], below: Cell[][]) {
  const numeric = row.flatMap((cell, column) =>
    isFilled(cell) && below.some((other) => isNumber(other[column])) ? isNumber(cell) : [],
  )
  return numeric.length > 0 && numeric.every(Boolean)
}

/**
 * The place of the headings: the row with most words that we know, down to those of the first table, or else the first row that
 * is as wide as a table.
 */
function findHeadings(rows: Cell[][], first: number) {
  const top = rows.slice(first, first + LONGEST_TITLE)
  const known = top.map((row) => (row.some(isRemark) ? 0 : count(row, isHeading)))
  const mayBeTable = (row: Cell[], place: number) =>
    beginsTable(rows, first + place) || (known[place]! > 1 && row.some(isNameHeading) && !row.some(isNumber))
  // Other tables below it may have more columns, and a title above it may sound like headings.
  const table = top.findIndex(
    (row, place) => mayBeTable(row, place) && !beginsTable(rows, readHeadings(rows, first + place).start),
  )
  if (table >= 0) known.length = table + 1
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

/** In so many rows below headings there are amounts. */
const FIRST_GOODS = 5

/**
 * Whether a table begins at this place. Titles and goods without a price may sound like headings: "Artículos de papelería, Goma,
 * Pza, AGOTADO". So there must be amounts below, and no number in the row itself, which has
 * - "Producto" and a price,
 * - or a price, and a heading for all other numbers: "LIMPIEZA, Costo, Venta",
 * - or "Producto", a heading for all numbers, and nothing but short headings: "Producto, Piezas",
 * - or "Producto", another known heading, and numbers: "Código, Producto, Antes, Ahora", "Producto, Cantidad, Motivo". Where the
 *   table above has its names there must be a heading, too, or numbers: in "Producto, Taladro, Pza, AGOTADO" there is none.
 */
export function beginsTable(
  rows: readonly Cell[][],
  at: number,
  { firstColumn = 0, nameColumn = -1 } = {},
): boolean {
  const part = rows.slice(at, at + SAMPLE).map((row) => (firstColumn ? row.slice(firstColumn) : row))
  if (count(part[0], isFilled) < 2 || part[0]!.some((cell) => isNumber(cell) || isRemark(cell))) return false
  const { header, start } = readHeadings(part, 0)
  const goods = part.slice(start, start + FIRST_GOODS).find((row) => row.some(isNumber)) ?? []
  const amounts = header.filter((cell, column) => isNumber(goods[column]) && isAmountHeading(cell))
  const hasNames = header.some(isNameHeading)
  const hasPrice = amounts.some((cell) => PRICE_HEADING.test(spellOut(cell)))
  if (hasPrice && hasNames) return true
  const hasNumbers = header.some(
    (cell, column) =>
      isNumber(goods[column]) && isFilled(cell) && (!isHeading(cell) || isAmountHeading(cell)),
  )
  const name = header[nameColumn]
  // Some goods are called "Precios adhesivos", but none has a number for its name.
  const isNoProduct =
    isNameHeading(name) ||
    (isHeading(name) && wordsOf(textOf(name)).length === 1) ||
    (isFilled(name) && isNumber(goods[nameColumn]))
  // Below "Producto, Precio" the goods of "Producto, Precio de oferta" go on: many stand nowhere else.
  const goesOn = isNameHeading(name) && amounts.some((cell) => /^(precio|costo)$/.test(headingWord(cell)!))
  if (isNoProduct && !goesOn && hasNames && hasNumbers && count(header, isHeading) > 1) return true
  if (amounts.length === 0) return false
  const areAllHeaded = goods.every((cell, column) => !isNumber(cell) || isFilled(header[column]))
  const isShort = (cell: Cell) =>
    (isAmountHeading(cell) || HEADING.test(lowerCase(cell))) && wordsOf(textOf(cell)).length < 3
  return areAllHeaded && (hasPrice || (hasNames && header.filter(isFilled).every(isShort)))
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
