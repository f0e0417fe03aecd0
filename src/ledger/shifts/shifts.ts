import { type SQL, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { DocumentType } from '../../database/tables'
import { startOfDay } from '../../lib/dates'
import { sumMoney } from '../../lib/money'
import { isFromTill, NOW } from './moneyQueries'
import type { ShiftMoney } from './shiftMoney'

/** When the current shift of a store began, and with how much cash. */
export interface Shift {
  start: number
  fondo: number
  /** Whether a cut ended the shift before. False for the first shift of a store. */
  isAfterCut: boolean
}

type ShiftRow = [
  fechaCorte: number | null,
  fondoRestante: number | null,
  openedAt: number | null,
  fondo: number | null,
  /** When the store's first sale was made that wasn't imported; null once its till is opened. */
  firstSale: number | null,
]

/**
 * One row with what `toShift` needs: the newest cut of a store and its till. The till's float counts only if it was
 * changed after that cut: an older one, sent late by a phone that was offline, has been counted already. Cuts dated in
 * the future, made by a phone with a wrong clock, are ignored until then.
 */
export const queryShift = (tiendaId: string, now: number | SQL = NOW): SQL<ShiftRow[]> => sql`
  select corte.fecha_corte, corte.fondo_restante, sesion.created_at,
    iif(sesion.updated_at <= corte.fecha_corte, 0, sesion.fondo_inicial),
    iif(coalesce(corte.fecha_corte, sesion.created_at) is null, (select min(m.created_at) from movimientos m
      where m.tienda_id = ${tiendaId} and m.tipo_movimiento = ${DocumentType.venta} and m.is_deleted = 0
        and ${isFromTill(sql`m.legacy_id`)}), null)
  from (select 1)
  left join (select fecha_corte, fondo_restante from cortes_historicos
    where tienda_id = ${tiendaId} and is_deleted = 0 and fecha_corte <= ${now} order by fecha_corte desc limit 1) corte
  left join (select created_at, fondo_inicial, updated_at from caja_sesion
    where tienda_id = ${tiendaId} and is_deleted = 0 order by updated_at desc, id limit 1) sesion`

/** The current shift. Its float is what the last cut left in the till; if that is nothing, what somebody typed. */
export function toShift(
  [fechaCorte, fondoRestante, openedAt, fondo, firstSale]: ShiftRow,
  now: number,
): Shift {
  return {
    start: fechaCorte ?? openedAt ?? startOfFirstShift(firstSale, now),
    fondo: fondoRestante || fondo || 0,
    isAfterCut: fechaCorte !== null,
  }
}

/** When the first shift begins: last midnight, or the one before if the first sale was made yesterday. */
function startOfFirstShift(firstSale: number | null, now: number): number {
  const today = startOfDay(now)
  const yesterday = startOfDay(today - 1)
  return firstSale !== null && firstSale >= yesterday && firstSale < today ? yesterday : today
}

/** The cash that should be in a till: its float and the shift's cash. */
export const expectedCash = (fondo: number, { efectivo }: Pick<ShiftMoney, 'efectivo'>) =>
  sumMoney([fondo, efectivo])

export async function readShift(reader: Reader, tiendaId: string, now: number): Promise<Shift> {
  const [row] = await reader.values<ShiftRow>(queryShift(tiendaId, now))
  return toShift(row!, now)
}

/** Whether a moment lies before the current shift, in one that a cut has closed. */
export const isInClosedShift = (moment: number, shift: Shift) => shift.isAfterCut && moment <= shift.start

/** Whether a moment lies in the current shift and on the present day. */
export const isCurrent = (moment: number, shift: Shift, now: number) =>
  moment >= startOfDay(now) && !isInClosedShift(moment, shift)
