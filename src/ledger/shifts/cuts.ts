import { type SQL, sql } from 'drizzle-orm'
import { subSelect } from '../../database/query/subSelect'
import { type CorteHistorico, cortesHistoricos } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { type MoneyRow, queryShiftMoney, toShiftMoney } from './moneyQueries'
import type { ShiftMoney } from './shiftMoney'
import { expectedCash } from './shifts'

const { tiendaId, fechaCorte, createdAt } = cortesHistoricos

/** A column of the cut before this one in the same store. */
const ofCutBefore = (column: 'fecha_corte' | 'fondo_restante') => subSelect<number | null>`
  select b.${sql.raw(column)} from cortes_historicos b
  where b.tienda_id = ${sql`${tiendaId}`} and b.fecha_corte < ${sql`${fechaCorte}`} and b.is_deleted = 0
  order by b.fecha_corte desc limit 1`

/** A column for any `select` of cuts: when the shift began that the cut has closed. */
export const startOfCut: SQL<number> = subSelect<number>`coalesce(${ofCutBefore('fecha_corte')},
  iif(${createdAt} < ${fechaCorte}, ${createdAt}, 0))`

/** `earliest` of the shift that a cut has closed, see `Interval`. */
const earliestOfCut: SQL<number> = subSelect<number>`ifnull(${ofCutBefore('fecha_corte')}, 0)`

/** The columns that `toClosedShift` needs beside those of the cut, for any `select` of cuts. */
export const closedShift = {
  start: startOfCut.as('start'),
  earliest: earliestOfCut.as('earliest'),
  fondoBefore: ofCutBefore('fondo_restante').as('fondo_before'),
  /** JSON: the rows of `queryShiftMoney`. */
  dinero: subSelect<string>`select json_group_array(json_array(kind, metodo_pago, refund, amount, count))
    from (${queryShiftMoney({
      tiendaId: sql`${tiendaId}`,
      start: startOfCut,
      end: sql`${fechaCorte}`,
      earliest: earliestOfCut,
    })})`.as('dinero'),
}

interface CutRecords
  extends Pick<
    CorteHistorico,
    'fechaCorte' | 'createdAt' | 'fondoInicial' | 'esperadoEfectivo' | 'contadoEfectivo' | 'discrepancia'
  > {
  start: number
  earliest: number
  fondoBefore: number | null
  dinero: string
}

/** The shift that a cut has closed, worked out from today's records. */
export interface ClosedShift extends Pick<CorteHistorico, 'esperadoEfectivo' | 'discrepancia'> {
  start: number
  /** See `Interval`. */
  earliest: number
  money: ShiftMoney
  fondoInicial: number
  /** The cash that should have been in the till, by today's records. */
  efectivoCalculado: number
  /** `efectivoCalculado` less what the cut expected: what was edited, deleted, dated back or synced after the cut. */
  cambio: number
}

/**
 * Works out the shift that a cut has closed. The cut's expected cash and difference stay as they were saved, or
 * somebody could take money, delete a sale, and nothing would be missing. Only if an earlier cut arrived after this one
 * was made, both are worked out anew: this cut had counted the earlier shift's money once more.
 */
export function toClosedShift({ start, earliest, fondoBefore, dinero, ...corte }: CutRecords): ClosedShift {
  const money = toShiftMoney(JSON.parse(dinero) as MoneyRow[])
  const { esperadoEfectivo, discrepancia, contadoEfectivo, createdAt, fechaCorte } = corte
  // `createdAt` is the start of the shift as the cut knew it (in older cuts it isn't before `fechaCorte`). A later
  // `start` means that an earlier cut arrived since. Less than 1 ms is no difference: the cloud rounds to milliseconds.
  const isReckonedAnew = createdAt < fechaCorte && start - createdAt >= 1
  const fondoInicial = isReckonedAnew ? (fondoBefore ?? 0) : (corte.fondoInicial ?? olderFondo())
  const efectivoCalculado = expectedCash(fondoInicial, money)
  const closed = { start, earliest, money, fondoInicial, efectivoCalculado }
  if (!isReckonedAnew) {
    return {
      ...closed,
      esperadoEfectivo,
      discrepancia,
      cambio: sumMoney([efectivoCalculado, -esperadoEfectivo]),
    }
  }
  const difference = sumMoney([contadoEfectivo, -efectivoCalculado])
  return { ...closed, esperadoEfectivo: efectivoCalculado, discrepancia: difference, cambio: 0 }

  /** Older cuts didn't save a typed float: it is the expected cash that the shift's money doesn't explain. */
  function olderFondo() {
    return fondoBefore || Math.max(0, sumMoney([esperadoEfectivo, -money.efectivo]))
  }
}
