import type { ColumnMapping } from './columnMapping'
import { type ImportRow, readRow } from './importRows'
import type { Sheet } from './spreadsheet'

const readAt = (sheet: Sheet, place: number, mapping: ColumnMapping) =>
  readRow(sheet.rows[place]!, sheet.firstRow + place, mapping, sheet)

/**
 * Finds two articles that show what the columns of a file hold: they have most of them filled. The result is their places
 * among the rows. `mapping` is what the columns seem to be, which tells their names.
 */
export function findExamples(sheet: Sheet, mapping: ColumnMapping): number[] {
  const rows = sheet.rows
    .map((cells, place) => ({ place, filled: cells.filter((cell) => cell !== null && cell !== '').length }))
    .sort((one, other) => other.filled - one.filled)
  const found = new Map<string, number>()
  for (const { place, filled } of rows) {
    // What follows are titles and remarks.
    if (found.size === 2 || filled * 2 <= rows[0]!.filled) break
    const { nombre } = readAt(sheet, place, { nombre: mapping.nombre ?? 0 })
    if (nombre && !found.has(nombre)) found.set(nombre, place)
  }
  return [...found.values()]
}

/** The articles at some places of a file as the chosen columns make them. */
export const readExamples = (sheet: Sheet, places: readonly number[], mapping: ColumnMapping): ImportRow[] =>
  places.map((place) => readAt(sheet, place, mapping))
