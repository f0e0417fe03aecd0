import type { MetaVenta } from '../database/tables'
import { getRangoFechasPeriodo } from './periods'

const day = (text: string) => new Date(`${text}T00:00`).getTime()

it.each<[MetaVenta['tipoPeriodo'], moment: string, first: string, next: string]>([
  ['diario', '2025-03-09T23:59', '2025-03-09', '2025-03-10'],
  // A Sunday ends its week, also across a new year.
  ['semanal', '2025-03-09T12:00', '2025-03-03', '2025-03-10'],
  ['semanal', '2025-01-01T00:00', '2024-12-30', '2025-01-06'],
  ['mensual', '2024-02-29T12:00', '2024-02-01', '2024-03-01'],
  ['trimestral', '2025-12-31T12:00', '2025-10-01', '2026-01-01'],
  ['' as 'mensual', '2025-05-15T12:00', '2025-05-01', '2025-06-01'],
])('knows the period %s of %s', (tipoPeriodo, moment, first, next) => {
  expect(getRangoFechasPeriodo(tipoPeriodo, new Date(moment).getTime())).toEqual({
    fechaInicio: day(first),
    fechaFin: day(next) - 1,
  })
})
