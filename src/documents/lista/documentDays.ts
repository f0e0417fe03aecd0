import { startOfDay } from '../../lib/dates'

const dayAndMonth = new Intl.DateTimeFormat('es-MX', { day: 'numeric', month: 'long' })
const withYear = new Intl.DateTimeFormat('es-MX', { day: 'numeric', month: 'long', year: 'numeric' })

function heading(day: number, now: number): string {
  const today = startOfDay(now)
  if (day === today) return 'Hoy'
  // Not 24 hours before: where summer time begins or ends, a day has 23 or 25.
  if (day === new Date(today).setDate(new Date(today).getDate() - 1)) return 'Ayer'
  return new Date(day).getFullYear() === new Date(now).getFullYear()
    ? dayAndMonth.format(day)
    : withYear.format(day)
}

/** Documents below the day they are of, in their order. */
export function groupMovimientosByDate<T extends { fecha: number }>(documents: readonly T[], now: number) {
  const sections: { title: string; items: T[] }[] = []
  for (const document of documents) {
    const title = heading(startOfDay(document.fecha), now)
    const last = sections.at(-1)
    if (last?.title === title) last.items.push(document)
    else sections.push({ title, items: [document] })
  }
  return sections
}
