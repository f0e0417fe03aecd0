import { and, desc, eq, getTableColumns, gt, lte } from 'drizzle-orm'
import { db, type Reader } from '../database'
import { alive } from '../database/query/conditions'
import { cajaAjustes, cajaSesion, cortesHistoricos } from '../database/tables'
import { closedShift } from '../ledger/shifts/cuts'
import { readShiftMoney } from '../ledger/shifts/moneyQueries'
import { expectedCash, readShift } from '../ledger/shifts/shifts'

/** The till of a store. If older versions made several, the one that was changed last comes first. */
export const querySesion = (tiendaId: string, reader: Reader = db) =>
  reader
    .select()
    .from(cajaSesion)
    .where(and(eq(cajaSesion.tiendaId, tiendaId), alive(cajaSesion)))
    .orderBy(desc(cajaSesion.updatedAt), cajaSesion.id)
    .limit(1)

/** What was put in or taken out by hand since the start of a shift, newest first. */
export const queryAjustes = (tiendaId: string, start: number, end = Number.MAX_SAFE_INTEGER) =>
  db
    .select()
    .from(cajaAjustes)
    .where(
      and(
        eq(cajaAjustes.tiendaId, tiendaId),
        gt(cajaAjustes.fecha, start),
        lte(cajaAjustes.fecha, end),
        alive(cajaAjustes),
      ),
    )
    .orderBy(desc(cajaAjustes.fecha), cajaAjustes.id)

/** The cuts of a store, newest first, with the columns that `toClosedShift` needs. */
export const queryCortes = (tiendaId: string) =>
  db
    .select({ ...getTableColumns(cortesHistoricos), ...closedShift })
    .from(cortesHistoricos)
    .where(and(eq(cortesHistoricos.tiendaId, tiendaId), alive(cortesHistoricos)))
    .orderBy(desc(cortesHistoricos.fechaCorte), cortesHistoricos.id)

export type CorteRow = Awaited<ReturnType<typeof queryCortes>>[number]

/** The current shift of a store with its money, as of `now`. */
export async function readTill(reader: Reader, tiendaId: string, now: number) {
  const shift = await readShift(reader, tiendaId, now)
  const money = await readShiftMoney(reader, { tiendaId, start: shift.start, end: now })
  return { shift, money, efectivoEsperado: expectedCash(shift.fondo, money) }
}
