import { DocumentType } from '../../database/tables'
import { parseAmount } from '../../lib/amounts'
import { searchable } from '../../lib/text'

// What stands in the lists of an import file. Another app wrote it: every value may be missing, or of any kind.

export type Entry = Readonly<Record<string, unknown>>

export const entriesIn = (value: unknown): Entry[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'object' && entry !== null) : []

/** Ids and barcodes are sometimes numbers. */
export function textOf(value: unknown): string | undefined {
  const text = typeof value === 'number' ? String(value) : typeof value === 'string' ? value.trim() : ''
  return text || undefined
}

export function numberOf(value: unknown): number | undefined {
  if (typeof value === 'string') return parseAmount(value)
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

/** The first of some values that says more than 0; nothing when none is a number. */
export function firstNumber(...values: unknown[]): number | undefined {
  const numbers = values.flatMap((value) => numberOf(value) ?? [])
  return numbers.find((number) => number !== 0) ?? numbers[0]
}

const DAY = /^\d{4}-\d{2}-\d{2}$/

/** A moment as another app writes it: a timestamp with its seconds, milliseconds, or a text. Without one it is `now`. */
export function getDateFromTimestamp(value: unknown, now: number): number {
  const { seconds } = (value ?? {}) as { seconds?: unknown }
  const moment =
    typeof seconds === 'number'
      ? seconds * 1000
      : typeof value === 'string'
        ? // A day alone would begin in London.
          Date.parse(DAY.test(value) ? `${value}T00:00` : value)
        : Number(value || Number.NaN)
  return Number.isFinite(moment) ? moment : now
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
