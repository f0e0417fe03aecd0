import type { Range } from '@e965/xlsx'
import { enumerate, wordsOf } from '../../../lib/text'
import { completePrices, getSystemFields, mapColumns } from './columnMapping'
import {
  beginsTable,
  type Headings,
  headingWord,
  isAmountHeading,
  isFilled,
  isNameHeading,
  readFirstHeadings,
  readHeadings,
  spellOut,
  trimRow,
} from './headings'
import type { Cell } from './spreadsheet'

/** A sheet whose goods all stand under the headings of its first table. */
interface Joined {
  header: Cell[]
  rows: Cell[][]
  /** The place of the first product. */
  start: number
  merges: Range[]
  /** The places of the headings of further tables among the goods. Their rows are left empty. */
  headings: Set<number>
  /**
   * The places of goods of which a further table has a "Cantidad", where the first one calls their pieces otherwise. What another one
   * calls "Existencia" or "Stock" lies on a shelf, too.
   */
  otherCounts: Set<number>
  /** What was left out. */
  notes: string[]
}

/** One of the tables that stand below each other. */
interface Table extends Headings {
  /** The place behind its last row. */
  end: number
  /** The column in which another table begins to its right. */
  right?: number
}

/**
 * Joins the tables that stand below each other on a sheet. Shops have some of their goods under "Producto, Costo, Venta" and
 * others under "Artículo, Precio". Of tables side by side only the left one is read.
 */
export function joinTables(rows: Cell[][], merges: readonly Range[]): Joined {
  const notes = new Set<string>()
  const tables = findTables(rows, notes)
  const [first] = tables
  const isOfPage = preparePages(rows.slice(0, first!.at))
  const headerOf = ({ header, right }: Table) => trimRow(header.slice(0, right))
  const goodsOf = ({ start, end, right }: Table) => rows.slice(start, end).map((row) => row.slice(0, right))
  const header = headerOf(first!)
  const known = readFields(header, goodsOf(first!))
  const placesOf = prepareColumns(header, known, widthOf(goodsOf(first!)))
  const joined = rows.slice(0, first!.start)
  const headings = new Set<number>()
  const otherCounts = new Set<number>()
  const moved: Range[] = []
  for (const table of tables) {
    // Its prices of today may not come under those of the first table.
    const goods = table === first ? goodsOf(table) : completePrices(headerOf(table), goodsOf(table))
    const placeOf = table === first ? (column: number) => column : placesOf(headerOf(table), goods)
    for (; joined.length < table.start; joined.push([])) headings.add(joined.length - first!.start)
    for (const row of goods) joined.push(isOfPage(row) ? [] : moveCells(row, placeOf))
    const stock = known.get('stock_inicial') ?? -1
    const count = headerOf(table).find((name, column) => isFilled(name) && placeOf(column) === stock)
    if (headingWord(count) === 'cantidad' && plainHeading(count) !== plainHeading(header[stock])) {
      for (let place = table.start; place < table.end; place++) otherCounts.add(place - first!.start)
    }
    for (const { s, e } of merges) {
      if (s.r < table.start || s.r >= table.end || (table.right && s.c >= table.right)) continue
      const column = placeOf(s.c)
      moved.push({ s: { r: s.r, c: column }, e: { r: e.r, c: column + e.c - s.c } })
    }
  }
  return {
    header,
    rows: joined,
    start: first!.start,
    merges: moved,
    headings,
    otherCounts,
    notes: [...notes],
  }
}

/** A heading in full words without signs: "cantidad" for "Cant.". */
const plainHeading = (cell: Cell | undefined) => wordsOf(spellOut(cell)).join(' ')

/** The tables of a sheet from top to bottom. What stands to the right of them is named in the notes. */
function findTables(rows: Cell[][], notes: Set<string>): Table[] {
  let table: Table = { ...readFirstHeadings(rows), end: rows.length }
  const tables = [table]
  for (let at = table.at; at < rows.length; at++) {
    let right = findRight(rows, at, table)
    const nameColumn = table.header.findIndex(isNameHeading)
    if (right < 0 && at >= table.start && beginsTable(rows, at, { nameColumn })) {
      table.end = at
      table = { ...readHeadings(rows, at), end: rows.length }
      tables.push(table)
      right = findRight(rows, at, table)
    }
    if (right < 0) continue
    table.right = Math.min(right, table.right ?? right)
    const names = rows[at]!.slice(right).filter(isFilled).map(String)
    notes.add(
      `A la derecha de tus productos hay otra tabla, que no se importó (${enumerate(names)}). Ponla debajo de la primera y vuelve a importar el archivo`,
    )
  }
  return tables
}

/**
 * The column in which a row has the headings of another table, to the right of this one; -1 where it has none. They stand behind
 * an empty column, or repeat those of this table. "Descripción" beside "Nombre" only says more of the same goods.
 */
function findRight(rows: readonly Cell[][], at: number, table: Headings): number {
  const row = rows[at]!
  return row.findIndex((cell, column) => {
    const left = at === table.at ? table.header.slice(0, column) : table.header
    if (!isFilled(cell) || column < left.length) return false
    if (!left.some(isNameHeading) || !left.some(isAmountHeading)) return false
    const isRepeated = (name: Cell) => left.some((own) => isFilled(own) && spellOut(own) === spellOut(name))
    if (isFilled(row[column - 1]) && !(at === table.at && isRepeated(cell))) return false
    const names = row.slice(column).filter(isNameHeading)
    const areOthers = names.some((name) => headingWord(name) !== 'descripcion' || isRepeated(name))
    return areOthers && beginsTable(rows, at, { firstColumn: column })
  })
}

/** "Página 2 de 5". */
const PAGE = /^p[aá]g(ina)?\W*\d+( de \d+)?$/i

/** Prepares the question whether a row belongs to a printed page, not to its goods: each page repeats what stands above the first. */
function preparePages(above: readonly Cell[][]) {
  const textOf = (row: readonly Cell[]) => row.join(' ').trim()
  const titles = new Set(above.map(textOf))
  return (row: readonly Cell[]) => titles.has(textOf(row)) || PAGE.test(textOf(row))
}

/** What further tables call their price: "Producto, Kilo" below "Producto, Precio". */
const SOLD_BY = /^(\$|p\.?\s?v|valor|kilo|kg|litro|lt|metro|mt|pieza)\W*$/

const widthOf = (rows: readonly Cell[][]) => rows.reduce((widest, row) => Math.max(widest, row.length), 0)

/**
 * Prepares the question which column of the first table one of another table belongs to: the one that fills the same field, or
 * else is called the same. For others `header` gets a new column. `known` are the columns of the first table by their fields, and
 * `width` is how many it has, also without a heading.
 */
function prepareColumns(header: Cell[], known: Map<string, number>, width: number) {
  const first = header.map(spellOut).join('|')
  return (names: readonly Cell[], goods: Cell[][]): ((column: number) => number) => {
    const columns = readFields(names, goods)
    if (countsHeld(names, columns)) columns.delete('stock_inicial')
    const fields = new Map([...columns].map(([field, column]) => [column, field]))
    const places = Array.from({ length: Math.max(names.length, widthOf(goods)) }, (_, column) => {
      const field = fields.get(column)
      if (field) return known.get(field)
      const name = names[column]
      const isPrice = !columns.has('precio_publico') && SOLD_BY.test(spellOut(name))
      if (isPrice && known.get('precio_publico') === column) return column
      const taken = [...known.values()]
      const same = header.findIndex(
        (other, place) => isFilled(name) && !taken.includes(place) && spellOut(other) === spellOut(name),
      )
      return same < 0 ? undefined : same
    })

    // Long lists repeat their headings on each page, or beside the title of each group: "LIMPIEZA, Venta, Cantidad".
    const begin = names.some(isNameHeading) ? -1 : names.findIndex(isFilled)
    const hasNames = goods.some((row) => isFilled(row[known.get('nombre') ?? -1]))
    const isTitle = (column: number) =>
      column === begin && hasNames && (fields.get(column) ?? 'nombre') === 'nombre'
    const isRepeated =
      names.map(spellOut).join('|') === first ||
      names.every((name, column) => !isFilled(name) || isTitle(column) || places[column] === column)
    if (isRepeated) return (column) => column

    const takesField = (name: Cell) => {
      const now = readFields([...header, name], [])
      return [...readFields(header, [])].some(([field, column]) => now.get(field) !== column)
    }
    const addColumn = (column: number) => {
      while (header.length < width) header.push(null)
      const field = fields.get(column)
      if (field) known.set(field, header.length)
      const name = names[column] ?? null
      // "Venta" beside a new price would else be the price of all goods under "Precio".
      return header.push(!field && takesField(name) ? null : name) - 1
    }
    return (column) => {
      places[column] ??= addColumn(column)
      return places[column]
    }
  }
}

/** Whether a table tells how many pieces a box or a wholesale price is for: "Producto, Piezas, Precio caja". */
function countsHeld(names: readonly Cell[], columns: ReadonlyMap<string, number>): boolean {
  const hasOwnPrice = columns.has('precio_publico') || columns.has('precio_compra')
  const count = names[columns.get('stock_inicial') ?? -1]
  return (
    !hasOwnPrice && headingWord(count) === 'cantidad' && names.some((name) => headingWord(name) === 'precio')
  )
}

/**
 * The columns of a table by the fields that they fill. Where no heading is that of the names, they stand below "Modelo", or else
 * in the first column with words.
 */
function readFields(header: readonly Cell[], goods: Cell[][]): Map<string, number> {
  const sheet = { header: [...header], rows: goods, firstRow: 0 }
  const { excelColumns, columnMapping } = mapColumns(sheet, getSystemFields(undefined))
  const fields = new Map<string, number>()
  for (const [field, column] of Object.entries(columnMapping)) if (column !== null) fields.set(field, column)
  if (fields.has('nombre')) return fields
  const taken = [...fields.values()]
  const free = excelColumns.filter(
    ({ index, sampleValues }) =>
      !taken.includes(index) && sampleValues.some((text) => /\p{L}{2}/u.test(text)),
  )
  const names = free.find((column) => headingWord(column.header) === 'modelo') ?? free[0]
  return names ? fields.set('nombre', names.index) : fields
}

function moveCells(cells: readonly Cell[], placeOf: (column: number) => number): Cell[] {
  const moved: Cell[] = []
  cells.forEach((cell, column) => {
    if (isFilled(cell)) moved[placeOf(column)] = cell
  })
  return Array.from(moved, (cell) => cell ?? null)
}
