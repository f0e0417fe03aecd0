import { DocumentType } from '../../database/tables'
import { parseAmount } from '../../lib/amounts'
import { searchable } from '../../lib/text'

// What stands in the lists of an import file. Another app wrote it: every value may be missing, or of any kind.

export type Entry = Readonly<Record<string, unknown>>

export const entriesIn = (value: unknown): Entry[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'object' && entry !== null) : []

/**
 * Gives entries without an id one that they have again when their file comes once more: what `tell` says of them, and
 * which of several it is that say the same. Those that say nothing are left out.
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

/** Ids and barcodes are sometimes numbers. */
export function textOf(value: unknown): string | undefined {
  const text = typeof value === 'number' ? String(value) : typeof value === 'string' ? value.trim() : ''
  return text || undefined
}

/** The first of a product's barcodes. */
export const barcodeOf = ({ barcodes }: Entry) => textOf([barcodes].flat()[0])

/** Far more than any shop has, and little enough for sums and products. */
const MOST = 1e12

export function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' ? parseAmount(value) : value
  return typeof number === 'number' && Math.abs(number) < MOST ? number : undefined
}

/** The first of some values that says more than 0; nothing when none is a number. */
export function firstNumber(...values: unknown[]): number | undefined {
  const numbers = values.flatMap((value) => numberOf(value) ?? [])
  return numbers.find((number) => number !== 0) ?? numbers[0]
}

const DAY = /^\d{4}-\d{2}-\d{2}$/
/** As people write it here: "15/06/2026 9:30". */
const DAY_FIRST = /^(\d{1,2})[/-](\d{1,2})[/-](\d{4})[ ,]*(.*)$/

function readDate(text: string): number {
  const [, day, month, year, time] = DAY_FIRST.exec(text) ?? []
  const date = [year, month?.padStart(2, '0'), day?.padStart(2, '0')].join('-')
  const dayFirst = Date.parse(`${date}T${time?.replace(/^\d:/, '0$&') || '00:00'}`)
  // A day alone would begin in London.
  return dayFirst || Date.parse(DAY.test(text) ? `${text}T00:00` : text)
}

function toMoment(value: unknown): number {
  // So few milliseconds after 1970 no shop had a computer: these are seconds.
  if (typeof value === 'number') return value >= 1e9 && value < 1e11 ? value * 1000 : value
  if (typeof value === 'string')
    return /^\d{9,}$/.test(value) ? toMoment(Number(value)) : readDate(value.trim())
  const { seconds, _seconds } = value as Entry
  return Number(seconds ?? _seconds ?? Number.NaN) * 1000
}

/** The year 2100, in milliseconds. */
const LAST = 4_102_444_800_000

/**
 * A moment as another app writes it: a timestamp with its seconds, milliseconds, or a text. Without one, or with one that
 * can't be, it is `now`.
 */
export function getDateFromTimestamp(value: unknown, now: number): number {
  const moment = value ? toMoment(value) : now
  return moment >= 0 && moment < LAST ? moment : now
}

/** The first that fits counts: an outgoing transfer is no sale, and neither is the refund of one. */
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
