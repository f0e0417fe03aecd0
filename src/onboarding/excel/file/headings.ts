import { parseAmount } from '../../../lib/amounts'
import { withoutAccents } from '../../../lib/text'
import type { Cell } from './spreadsheet'

/** Above the headings stand the name of the shop, a date, a branch. */
const LONGEST_TITLE = 15

/** So many rows show what a column holds. */
const SAMPLE = 50

/** How columns are called. Products may begin with some of these words ("Marca texto"), which then stand alone. */
const HEADING =
  /^(?:(codigo|clave|sku|nombre|descripcion|precio|costo|stock|existencia|cantidad)(?:es|s)?\b|(producto|articulo|marca|categoria|subcategoria|departamento|color|talla|modelo|unidad|ubicacion|proveedor|editorial|autor)(?:es|s)?(?: de.*| ?[^\w\s].*)?$)/

/** The word by which a column is called: "codigo" of "CÓDIGOS DE BARRAS". Nothing where none is known. */
export function headingWord(cell: Cell | undefined): string | undefined {
  const [, begin, whole] = HEADING.exec(withoutAccents(textOf(cell).toLowerCase())) ?? []
  return begin ?? whole
}

const textOf = (cell: Cell | undefined) => String(cell ?? '').trim()
const isFilled = (cell: Cell | undefined) => textOf(cell) !== ''
const isNumber = (cell: Cell | undefined) => parseAmount(textOf(cell)) !== undefined
const isHeading = (cell: Cell | undefined) => headingWord(cell) !== undefined
const count = (row: Cell[] | undefined, test: (cell: Cell) => boolean) => row?.filter(test).length ?? 0

/** Names stand over numbers; where numbers stand over numbers only, the row is one of the products. */
function isProduct(row: Cell[], below: Cell[][]) {
  const numeric = row.flatMap((cell, column) =>
    isFilled(cell) && below.some((other) => isNumber(other[column])) ? isNumber(cell) : [],
  )
  return numeric.length > 0 && numeric.every(Boolean)
}

/** The row that names most columns; in other words than ours, the first one as wide as a table. */
function findHeadings(rows: Cell[][], first: number) {
  const top = rows.slice(first, first + LONGEST_TITLE)
  const known = top.map((row) => count(row, isHeading))
  const most = Math.max(...known)
  if (most > 0) return first + known.indexOf(most)
  const widths = rows
    .slice(first, first + SAMPLE)
    .map((row) => count(row, isFilled))
    .filter(Boolean)
    .sort((a, b) => a - b)
  const isTable = widths[widths.length >> 1]! > 1
  const table = isTable ? first + top.findIndex((row) => count(row, isFilled) > 1) : first
  return table > first && isProduct(rows[table]!, rows.slice(table + 1, table + SAMPLE)) ? first : table
}

/** "PRECIOS" may stand over "Público" and "Mayoreo", beside "Producto" over nothing: then two rows name the columns. */
function isSecondRow(upper: Cell[], lower: Cell[], below: Cell[][]) {
  return (
    lower.some((_, column) => isFilled(lower[column]) && !isFilled(upper[column])) &&
    upper.some((_, column) => isFilled(upper[column]) && !isFilled(lower[column])) &&
    !lower.some(isNumber) &&
    below.some((row) => row.some((cell, column) => isFilled(lower[column]) && isNumber(cell)))
  )
}

function joinHeadings(upper: Cell[], lower: Cell[]): Cell[] {
  let group: Cell = null
  return Array.from({ length: Math.max(upper.length, lower.length) }, (_, column) => {
    if (isFilled(upper[column])) group = upper[column]!
    const name = lower[column] ?? null
    return isFilled(name) ? [group, name].filter(isFilled).join(' ') : (upper[column] ?? null)
  })
}

/** The names of the columns, and where the products begin. */
export function splitHeadings(rows: Cell[][]): { header: Cell[]; start: number } {
  const first = rows.findIndex((row) => row.some(isFilled))
  if (first < 0) return { header: [], start: rows.length }
  const at = findHeadings(rows, first)
  const header = rows[at]!
  const below = rows.slice(at + 1, at + SAMPLE)
  if (count(header, isHeading) === 0 && isProduct(header, below)) {
    throw new Error('La primera fila del archivo debe tener los nombres de las columnas.')
  }
  const [next = [], ...others] = below
  return isSecondRow(header, next, others)
    ? { header: joinHeadings(header, next), start: at + 2 }
    : { header, start: at + 1 }
}
