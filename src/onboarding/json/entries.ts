import { DocumentType } from '../../database/tables'
import { parseAmount } from '../../lib/amounts'
import { roundMoney } from '../../lib/money'
import { searchable } from '../../lib/text'

// Reads the entries of an import file. Another app wrote it: every value may be missing, or of any type.

export type Entry = Readonly<Record<string, unknown>>

export const entriesIn = (value: unknown): Entry[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'object' && entry !== null) : []

/**
 * Gives entries without an id one that is made of what `tell` returns for them: they get the same when their file is imported
 * again. Equal entries are numbered. Those that `tell` returns nothing for are left out.
 */
export function withIds(entries: readonly Entry[], tell: (entry: Entry) => unknown[]): Entry[] {
  const seen = new Map<string, number>()
  return entries.flatMap((entry) => {
    if (textOf(entry.id)) return [entry]
    const told = tell(entry).filter((value) => value !== undefined && value !== null && value !== '')
    if (told.length === 0) return []
    const text = told.map((value) => textOf(value) ?? JSON.stringify(value)).join(' ')
    const count = (seen.get(text) ?? 0) + 1
    seen.set(text, count)
    return [{ ...entry, id: count > 1 ? `#${text} (${count})` : `#${text}` }]
  })
}

/** A value as text, as ids and barcodes are sometimes numbers. Undefined for an empty text and all other types. */
export function textOf(value: unknown): string | undefined {
  const text = typeof value === 'number' ? String(value) : typeof value === 'string' ? value.trim() : ''
  return text || undefined
}

/** The first of a product's barcodes. */
export const barcodeOf = ({ barcodes }: Entry) => textOf([barcodes].flat()[0])

/** Larger numbers are mistakes, and are read as missing. */
const MOST = 1e12

export function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' ? parseAmount(value) : value
  return typeof number === 'number' && Math.abs(number) < MOST ? number : undefined
}

/** The sum of a sale or expense, in whole cents. */
export const amountOf = (value: unknown) => roundMoney(numberOf(value) ?? 0)

/** The first value that is a number other than 0; else 0, or undefined when none is a number. */
export function firstNumber(...values: unknown[]): number | undefined {
  const numbers = values.flatMap((value) => numberOf(value) ?? [])
  return numbers.find((number) => number !== 0) ?? numbers[0]
}

const DAY = /^\d{4}-\d{2}-\d{2}$/
/** A date as people write it in Mexico: "15/06/2026 9:30". */
const DAY_FIRST = /^(\d{1,2})[/-](\d{1,2})[/-](\d{4})[ ,]*(.*)$/

function readDate(text: string): number {
  const [, day, month, year, time] = DAY_FIRST.exec(text) ?? []
  const date = [year, month?.padStart(2, '0'), day?.padStart(2, '0')].join('-')
  const dayFirst = Date.parse(`${date}T${time?.replace(/^\d:/, '0$&') || '00:00'}`)
  // `Date.parse` takes a day without a time for midnight in Greenwich.
  return dayFirst || Date.parse(DAY.test(text) ? `${text}T00:00` : text)
}

function toMoment(value: unknown): number {
  // A number this small counts seconds: as milliseconds it would lie in the early seventies.
  if (typeof value === 'number') return value >= 1e9 && value < 1e11 ? value * 1000 : value
  if (typeof value === 'string')
    return /^\d{9,}$/.test(value) ? toMoment(Number(value)) : readDate(value.trim())
  const { seconds, _seconds } = value as Entry
  return Number(seconds ?? _seconds ?? Number.NaN) * 1000
}

/** The year 2100, in milliseconds. */
const LAST = 4_102_444_800_000

/**
 * The milliseconds of a moment as another app writes it: as an object with seconds, as a number or as a text. `now` where it
 * is missing or can't be right.
 */
export function getDateFromTimestamp(value: unknown, now: number): number {
  const moment = value ? toMoment(value) : now
  return moment >= 0 && moment < LAST ? moment : now
}

/** The date of a sale or expense, 0 where the file has none, and its sum: another one may have the same id. */
export const dateAndSum = (entry: Entry): [date: number, sum: number] => [
  getDateFromTimestamp(entry.date, 0),
  amountOf(entry.totalCost ?? entry.amount),
]

/** Words in the types of other apps, with our type. The first match counts: "Transferencia saliente" is no sale. */
const TYPES: [words: RegExp, type: DocumentType][] = [
  [/transferencia/, DocumentType.transferencia],
  [/devolucion|reembolso/, DocumentType.ajuste],
  [/saliente|venta/, DocumentType.venta],
  [/entrante|compra/, DocumentType.compra],
  [/comprobacion/, DocumentType.comprobacion],
]

export function convertDocumentType(type: unknown): DocumentType {
  const words = searchable(textOf(type) ?? '')
  return TYPES.find(([pattern]) => pattern.test(words))?.[1] ?? DocumentType.ajuste
}
