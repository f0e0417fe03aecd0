import { MINUTE } from '../../lib/dates'
import { DocumentType } from '../tables/documents'
import type { CloudRow } from './cloudExchange'

/** Columns whose times the app always takes from the clock. */
export const CLOCK_COLUMNS = [
  'created_at',
  'updated_at',
  'fecha_edicion',
  'fecha_corte',
  'movido_en',
  'unido_en',
  'costo_inicial_en',
]

/** Tables of whose records nobody picks the day. Nor does anybody pick that of a stock check. */
const DATED_BY_CLOCK = ['caja_ajustes', 'movimiento_historial']

const clockColumnsOf = (table: string, { tipo_movimiento }: CloudRow) =>
  DATED_BY_CLOCK.includes(table) || tipo_movimiento === DocumentType.comprobacion
    ? [...CLOCK_COLUMNS, 'fecha']
    : CLOCK_COLUMNS

/**
 * A record from the cloud without times that had not come when it was saved there: in their place it has the moment of that
 * save. A stock check from the year 9999 would hide all that is sold and counted until then. The clocks of phones differ a
 * little, so a minute doesn't count.
 */
export function withoutTimesAhead(table: string, record: CloudRow): CloudRow {
  const { last_modified_at: savedAt } = record
  if (typeof savedAt !== 'number') return record
  const ahead = clockColumnsOf(table, record).filter((name) => {
    const time = record[name]
    return typeof time === 'number' && time > savedAt + MINUTE
  })
  return ahead.length ? { ...record, ...Object.fromEntries(ahead.map((name) => [name, savedAt])) } : record
}
