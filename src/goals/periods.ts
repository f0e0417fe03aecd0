import type { MetaVenta } from '../database/tables'

export type Period = Pick<MetaVenta, 'fechaInicio' | 'fechaFin'>

/**
 * The period that a moment lies in; both ends belong to it. Reckoned from the fields of the date: a day on which the
 * clock is changed has no 24 hours.
 */
export function getRangoFechasPeriodo(tipoPeriodo: MetaVenta['tipoPeriodo'], moment: number): Period {
  const date = new Date(moment)
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()]
  const until = (start: Date, next: Date): Period => ({
    fechaInicio: start.getTime(),
    fechaFin: next.getTime() - 1,
  })
  const days = (first: number, count: number) =>
    until(new Date(year, month, first), new Date(year, month, first + count))
  const months = (first: number, count: number) =>
    until(new Date(year, first, 1), new Date(year, first + count, 1))
  switch (tipoPeriodo) {
    case 'diario':
      return days(day, 1)
    case 'semanal':
      // Weeks begin on Monday.
      return days(day - ((date.getDay() + 6) % 7), 7)
    case 'trimestral':
      return months(month - (month % 3), 3)
    default:
      return months(month, 1)
  }
}
