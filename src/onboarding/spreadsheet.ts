import type { CellObject, WorkBook } from '@e965/xlsx'
import { parseAmount } from '../lib/amounts'
import { pause } from '../lib/slices'

type Library = Pick<typeof import('@e965/xlsx'), 'read'>

export type Cell = string | number | boolean | null

export interface Sheet {
  header: Cell[]
  /** What stands below the header, blank rows included. Rows end at their last filled cell. */
  rows: Cell[][]
  /** The number that the spreadsheet gives the first of these rows. */
  firstRow: number
}

/** A product list has 10 or 20 columns. Files with this many are other reports. */
const TOO_MANY_COLUMNS = 50

/** The characters of Windows-1252 from 0x80 to 0x9F, where it differs from Unicode. */
const WINDOWS_1252 = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ'

/** The text of a CSV file. Excel saves it as Windows-1252, most other programs as UTF-8. */
function decodeText(bytes: Uint8Array) {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // Phones decode nothing but UTF-8.
    const characters = Array.from(bytes, (byte) =>
      byte >= 0x80 && byte <= 0x9f ? WINDOWS_1252[byte - 0x80] : String.fromCharCode(byte),
    )
    return characters.join('')
  }
}

/** What parts the cells of a CSV file: the first line tells, later ones may hold "12,50" and "Taza, azul". */
function findSeparator(text: string) {
  const line = text.match(/^.*[,;\t|].*$/m)?.[0].replace(/"[^"]*"/g, '') ?? ''
  const count = (separator: string) => line.split(separator).length
  return [',', ';', '\t', '|'].reduce((most, other) => (count(other) > count(most) ? other : most))
}

function openWorkbook({ read }: Library, bytes: Uint8Array): WorkBook {
  const options = { dense: true, sheets: 0, cellFormula: false, cellHTML: false, cellText: false }
  // XLSX files are archives, XLS files compound documents; the third mark stands before text in UTF-16.
  const isBinary = ['PK', '\xd0\xcf', '\xff\xfe'].includes(String.fromCharCode(...bytes.subarray(0, 2)))
  if (isBinary) return read(bytes, { ...options, type: 'array' })
  const text = decodeText(bytes)
  if (text.includes('\0')) throw new Error('neither a workbook nor text')
  // Without `raw` barcodes lose their leading zeros.
  return read(text, { ...options, type: 'string', raw: true, FS: findSeparator(text) })
}

const cellValue = (cell?: CellObject): Cell =>
  !cell || cell.t === 'e' || cell.v === undefined || cell.v instanceof Date ? null : cell.v

const isBlank = (cell: Cell) => cell === null || String(cell).trim() === ''

/** Whole columns and rows that were only painted would make some sheets a million cells large. */
function filledRows(workbook: WorkBook): Cell[][] {
  const cells = workbook.Sheets[workbook.SheetNames[0]!]!['!data'] ?? []
  const rows = Array.from(cells, (row) => {
    const values = Array.from(row ?? [], cellValue)
    return values.slice(0, values.findLastIndex((value) => !isBlank(value)) + 1)
  })
  return rows.slice(0, rows.findLastIndex((row) => row.length > 0) + 1)
}

function readFilledRows(library: Library, bytes: Uint8Array) {
  try {
    return filledRows(openWorkbook(library, bytes))
  } catch (cause) {
    throw new Error('Error al leer el archivo Excel. Puede estar dañado o no ser XLSX, XLS ni CSV.', {
      cause,
    })
  }
}

const textsOf = (row: Cell[] = []) => row.filter((cell) => !isBlank(cell)).map(String)

/** So many rows may a title take, with the date and blank rows below it. */
const LONGEST_TITLE = 8

/** The row with the names of the columns: the first one, or the one below a title. */
function findHeader(rows: Cell[][]) {
  const first = rows.findIndex((row) => row.length > 0)
  const table = rows.slice(0, first + LONGEST_TITLE).findIndex((row) => textsOf(row).length > 1)
  const isBelowTitle =
    table > first &&
    !/nombre/i.test(textsOf(rows[first])[0]!) &&
    textsOf(rows[table]).every((name) => parseAmount(name) === undefined)
  return isBelowTitle ? table : first
}

export function parseSpreadsheet(library: Library, bytes: Uint8Array): Sheet {
  const rows = readFilledRows(library, bytes)
  const start = findHeader(rows)
  const [header = [], ...data] = rows.slice(start)
  if (data.length === 0) {
    throw new Error('El archivo Excel debe tener al menos una fila de encabezados y una fila de datos.')
  }
  const columns = data.reduce((widest, row) => Math.max(widest, row.length), header.length)
  if (columns >= TOO_MANY_COLUMNS) {
    throw new Error(
      `El archivo tiene ${columns} columnas. Deja solo las de tus productos (nombre, código, precio, stock...) y vuelve a intentarlo.`,
    )
  }
  return { header, rows: data, firstRow: start + 2 }
}

/** Reads the first sheet of an XLSX, XLS or CSV file. What it throws can be shown to the user. */
export async function readSpreadsheet(bytes: Uint8Array): Promise<Sheet> {
  // A long file holds the thread for some seconds: first let the screen say so.
  await pause(50)
  // Browsers fetch the library when it is first needed.
  const library = await import('@e965/xlsx').catch((cause) => {
    throw new Error('Conéctate a internet para leer el archivo y vuelve a intentarlo.', { cause })
  })
  return parseSpreadsheet(library, bytes)
}
