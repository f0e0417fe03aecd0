import { eq, getTableColumns, type SQL, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { subSelect } from '../../database/query/subSelect'
import { type CorteHistorico, cortesHistoricos } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { type MoneyRow, queryShiftMoney, toShiftMoney } from './moneyQueries'
import type { ShiftMoney } from './shiftMoney'
import { expectedCash } from './shifts'

const { id, tiendaId, fechaCorte, createdAt } = cortesHistoricos

const ofCutBefore = (column: 'fecha_corte' | 'fondo_restante') => subSelect<number | null>`
  select b.${sql.raw(column)} from cortes_historicos b
  where b.tienda_id = ${sql`${tiendaId}`} and b.fecha_corte < ${sql`${fechaCorte}`} and b.is_deleted = 0
  order by b.fecha_corte desc limit 1`

/** When the shift of a cut began, for any `select` of cuts. */
export const startOfCut: SQL<number> = subSelect<number>`coalesce(${ofCutBefore('fecha_corte')},
  iif(${createdAt} < ${fechaCorte}, ${createdAt}, 0))`

/** What `toClosedShift` reads beside the cut itself, for any `select` of cuts. */
export const closedShift = {
  start: startOfCut.as('start'),
  fondoBefore: ofCutBefore('fondo_restante').as('fondo_before'),
  /** JSON: the rows of `queryShiftMoney`. */
  dinero: subSelect<string>`select json_group_array(json_array(kind, metodo_pago, refund, amount, count))
    from (${queryShiftMoney({ tiendaId: sql`${tiendaId}`, start: startOfCut, end: sql`${fechaCorte}` })})`.as(
    'dinero',
  ),
}

interface CutRecords
  extends Pick<
    CorteHistorico,
    'fechaCorte' | 'createdAt' | 'fondoInicial' | 'esperadoEfectivo' | 'contadoEfectivo' | 'discrepancia'
  > {
  start: number
  fondoBefore: number | null
  dinero: string
}

/** The shift that a cut has closed, by all that is known of it now. */
export interface ClosedShift extends Pick<CorteHistorico, 'esperadoEfectivo' | 'discrepancia'> {
  start: number
  money: ShiftMoney
  fondoInicial: number
  /** The cash that should have been there. */
  efectivoCalculado: number
  /** By how much that has changed since the cut: something was edited, deleted, dated back, or came from another phone. */
  cambio: number
}

/**
 * What the cut says stands, whatever changed later: else whoever takes money deletes a sale, and nothing is missing. Only
 * where an earlier cut arrived after it, it counted what had been counted already: there it is reckoned anew.
 */
export function toClosedShift({ start, fondoBefore, dinero, ...corte }: CutRecords): ClosedShift {
  const money = toShiftMoney(JSON.parse(dinero) as MoneyRow[])
  const { esperadoEfectivo, discrepancia, contadoEfectivo, createdAt, fechaCorte } = corte
  // It keeps the start that it knew. Older ones don't; the cloud leaves out what is less than a millisecond.
  const isReckonedAnew = createdAt < fechaCorte && start - createdAt >= 1
  const fondoInicial = isReckonedAnew ? (fondoBefore ?? 0) : (corte.fondoInicial ?? olderFondo())
  const efectivoCalculado = expectedCash(fondoInicial, money)
  const closed = { start, money, fondoInicial, efectivoCalculado }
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

  /** One that was typed stood nowhere: it is what the cash doesn't explain. */
  function olderFondo() {
    return fondoBefore || Math.max(0, sumMoney([esperadoEfectivo, -money.efectivo]))
  }
}

/** The same for one cut. */
export async function readClosedShift(reader: Reader, corteId: string): Promise<ClosedShift> {
  const [row] = await reader
    .select({ ...getTableColumns(cortesHistoricos), ...closedShift })
    .from(cortesHistoricos)
    .where(eq(id, corteId))
  return toClosedShift(row!)
}
