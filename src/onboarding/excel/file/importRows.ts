import type { ProductAttribute } from '../../../database/tables'
import type { RowVariant } from '../../../inventory/variantDetection'
import { parseAmount } from '../../../lib/amounts'
import { roundMoney } from '../../../lib/money'
import { mapInSlices } from '../../../lib/slices'
import { readBarcode } from './barcodes'
import {
  BASE_FIELDS,
  BIBLIAS_FIELDS,
  type ColumnMapping,
  LIBRERIA_FIELDS,
  type SystemField,
} from './columnMapping'
import { type Cell, isError, type Sheet } from './spreadsheet'

/** One row of the file, read through the column mapping. Empty cells give an empty text or no number. */
export interface ImportRow {
  /** The row's number in the spreadsheet. */
  fila: number
  /** Empty for rows that are no product: they are left out of the import. */
  nombre: string
  descripcion: string
  codigoBarras: string
  categoria: string
  subcategoria: string
  /** The paths of its storage locations, as written. */
  ubicaciones: string[]
  marca: string
  precioPublico?: number
  precioCompra?: number
  /** How many there are: one quantity, or one for each row of the product. */
  cantidades: number[]
  /** The cells that are neither name, code, quantity, location nor price, also those of columns without a field. */
  others: Cell[]
  attributes: Pick<ProductAttribute, 'attributeKey' | 'attributeValue' | 'attributeCategory'>[]
  /**
   * What tells it apart from rows of the same name: `nombre` ends with it. Of a row that is alone nobody knows yet whether
   * the shop has other sizes of it: it has its bare name.
   */
  variante?: RowVariant & { isAlone?: boolean }
  /** What the user is told about this row after the import. */
  warnings: string[]
}

/** An amount that can be used as a price or cost; files have 0 and less where there is none. */
export const positive = (amount: number | undefined) => (amount && amount > 0 ? amount : undefined)

const BOOKSHOP_FIELDS = [
  ...LIBRERIA_FIELDS.map(({ key }) => ({ key, attributeCategory: 'Información Editorial' })),
  ...BIBLIAS_FIELDS.map(({ key }) => ({ key, attributeCategory: 'Características Físicas' })),
]

/** Other programs write 0 where they have nothing, and formulas "#N/A". */
function textOf(cell: Cell | undefined) {
  const text = String(cell || '').trim()
  return text === '0' || isError(text) ? '' : text
}

const cents = (amount: number | undefined) => (amount === undefined ? undefined : roundMoney(amount))

/** What people write behind an amount: "1,250.00 MXN", "24 pzas". */
const UNIT = /(mxn|mx|m\.?n|pesos?|c\/u|pzas?|pz|piezas?|unidades|uds?|kgs?|kilos?|lts?|litros?)\.?/g

/** The number of a cell: null where it has none, as the "$ -" that Excel shows for 0, and nothing where it can't be read. */
function readAmount(cell: Cell | undefined): number | null | undefined {
  if (typeof cell === 'number') return cell
  const text = String(cell ?? '')
  return /^[$\s-]*$/.test(text) ? null : parseAmount(text.toLowerCase().replace(UNIT, ''))
}

const TOTAL = /^(gran |sub ?)?total(es)?( general)?\s*:?$/i

/** The fields that don't tell products apart, or that are compared as numbers. */
const OWN_FIELDS = [
  'nombre',
  'codigo_barras',
  'stock_inicial',
  'ubicacion',
  'precio_publico',
  'precio_compra',
] as const

function readRow(cells: Cell[], fila: number, mapping: ColumnMapping, sheet: Sheet): ImportRow {
  const warnings: string[] = []
  const own = OWN_FIELDS.map((key) => mapping[key])
  const { titles, repeated } = sheet
  const place = fila - sheet.firstRow
  const cell = (key: SystemField['key']) => cells[mapping[key] ?? -1]
  /** Merged over several products, a code or a number of pieces belongs to the first. */
  const once = (key: SystemField['key']) =>
    repeated?.has(`${place} ${mapping[key]}`) ? undefined : cell(key)
  const amount = (key: SystemField['key']) => {
    const number = readAmount(key === 'stock_inicial' ? once(key) : cell(key))
    if (number === undefined) {
      const label = BASE_FIELDS.find((field) => field.key === key)?.label
      warnings.push(`Fila ${fila}: "${cell(key)}" no es un número (${label})`)
    }
    return number ?? undefined
  }
  const barcode = () => {
    const text = textOf(once('codigo_barras'))
    // What Excel writes into CSV files for long numbers: the same text for all products.
    if (!/^\d[\d.,]*E\+\d+$/i.test(text)) return readBarcode(text)
    warnings.push(`Fila ${fila}: El código de barras "${text}" está incompleto y no se importó`)
    return ''
  }
  const nombre = textOf(cell('nombre'))
  const findFlaw = () => {
    if (titles?.has(place)) return 'Es un título'
    if (!nombre) return 'Nombre vacío'
    if (TOTAL.test(nombre)) return 'Es un total'
    if (nombre === textOf(sheet.header[mapping.nombre ?? -1])) return 'Repite los nombres de las columnas'
  }
  const flaw = findFlaw()
  return {
    fila,
    nombre: flaw ? '' : nombre,
    descripcion: textOf(cell('descripcion')),
    codigoBarras: barcode(),
    categoria: textOf(cell('categoria')),
    subcategoria: textOf(cell('subcategoria')),
    ubicaciones: [textOf(cell('ubicacion'))].filter(Boolean),
    marca: textOf(cell('marca')),
    // Formulas give more digits than money has.
    precioPublico: cents(amount('precio_publico')),
    precioCompra: amount('precio_compra'),
    cantidades: [amount('stock_inicial')].filter((quantity) => quantity !== undefined),
    others: cells.map((value, column) => (own.includes(column) ? null : value)),
    attributes: BOOKSHOP_FIELDS.flatMap(({ key, attributeCategory }) => {
      const attributeValue = textOf(cell(key))
      return attributeValue ? [{ attributeKey: key, attributeValue, attributeCategory }] : []
    }),
    warnings: flaw ? [`Fila ${fila}: ${flaw}, omitida`] : warnings,
  }
}

export const readRows = (sheet: Sheet, mapping: ColumnMapping, onProgress?: (done: number) => void) =>
  mapInSlices(
    sheet.rows,
    (cells, index) => readRow(cells, sheet.firstRow + index, mapping, sheet),
    onProgress,
  )
