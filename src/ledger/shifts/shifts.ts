import { type SQL, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { DocumentType } from '../../database/tables'
import { startOfDay } from '../../lib/dates'
import { sumMoney } from '../../lib/money'
import { isFromTill, NOW } from './moneyQueries'
import type { ShiftMoney } from './shiftMoney'

/** Where the current shift of a store began, and with how much cash. */
export interface Shift {
  start: number
  fondo: number
  /** Whether it follows a cut: everything up to its start has been counted. */
  isAfterCut: boolean
}

type ShiftRow = [
  fechaCorte: number | null,
  fondoRestante: number | null,
  openedAt: number | null,
  fondo: number | null,
  /** Of the store's first own sale; read only before its till is opened. */
  firstSale: number | null,
]

/**
 * What `toShift` reads: the newest cut of a store and its till. One row, also for `useLive`. A till that was last changed
 * before that cut comes from a phone that was away: its float has been counted. A cut from the future comes from a phone
 * whose clock is wrong: until then it would end every shift before it has begun.
 */
export const queryShift = (tiendaId: string, now: number | SQL = NOW): SQL<ShiftRow[]> => sql`
  select corte.fecha_corte, corte.fondo_restante, sesion.created_at,
    iif(sesion.updated_at <= corte.fecha_corte, 0, sesion.fondo_inicial),
    iif(coalesce(corte.fecha_corte, sesion.created_at) is null, (select min(m.fecha) from movimientos m
      where m.tienda_id = ${tiendaId} and m.tipo_movimiento = ${DocumentType.venta} and m.is_deleted = 0
        and ${isFromTill(sql`m.legacy_id`)}), null)
  from (select 1)
  left join (select fecha_corte, fondo_restante from cortes_historicos
    where tienda_id = ${tiendaId} and is_deleted = 0 and fecha_corte <= ${now} order by fecha_corte desc limit 1) corte
  left join (select created_at, fondo_inicial, updated_at from caja_sesion
    where tienda_id = ${tiendaId} and is_deleted = 0 order by updated_at desc, id limit 1) sesion`

/** A cut leaves the next shift its float; where it left none, or before the first, the one typed counts. */
export function toShift(
  [fechaCorte, fondoRestante, openedAt, fondo, firstSale]: ShiftRow,
  now: number,
): Shift {
  return {
    // What a phone that was away brings back never reaches behind the newest cut.
    start: fechaCorte ?? openedAt ?? firstDay(firstSale, now),
    fondo: fondoRestante || fondo || 0,
    isAfterCut: fechaCorte !== null,
  }
}

/** A till is opened on the day of its first sale, or after midnight, when the first evening is counted. */
function firstDay(firstSale: number | null, now: number): number {
  const today = startOfDay(now)
  const yesterday = startOfDay(today - 1)
  return firstSale !== null && firstSale >= yesterday && firstSale < today ? yesterday : today
}

/** The cash that should be in a till, from its float and what the shift has brought in. */
export const expectedCash = (fondo: number, { efectivo }: Pick<ShiftMoney, 'efectivo'>) =>
  sumMoney([fondo, efectivo])

export async function readShift(reader: Reader, tiendaId: string, now: number): Promise<Shift> {
  const [row] = await reader.values<ShiftRow>(queryShift(tiendaId, now))
  return toShift(row!, now)
}

/** Whether a moment lies in a shift that was cut already: money dated there is in no till any more. */
export const isCut = (moment: number, shift: Shift) => shift.isAfterCut && moment <= shift.start

/** Whether something dated then can still be taken for something that happens now: it is of this day and this shift. */
export const isCurrent = (moment: number, shift: Shift, now: number) =>
  moment >= startOfDay(now) && !isCut(moment, shift)
