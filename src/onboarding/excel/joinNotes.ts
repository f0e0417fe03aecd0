import { groupBy } from '../../lib/groupBy'
import { enumerate } from '../../lib/text'

/** So many rows are named where one note is true for more of them. */
const MOST_ROWS = 5

const byNumber = new Intl.Collator('es', { numeric: true }).compare

/** Notes about single rows ("Fila 7: …") in the order of the rows. What is true for several rows is said once. */
export function joinNotes(notes: readonly string[]): string[] {
  const rows = [...notes].sort(byNumber).map((note) => {
    const [, fila, text] = /^Fila (\d+): (.*)$/s.exec(note) ?? []
    return { note, fila, text: text ?? note }
  })
  return [...groupBy(rows, ({ text }) => text)].map(([text, same]) => {
    if (same.length === 1) return same[0]!.note
    const filas = same.map(({ fila }) => fila!)
    return `Filas ${enumerate(filas, MOST_ROWS)}: ${text}`
  })
}
