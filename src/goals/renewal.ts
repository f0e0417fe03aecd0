import { and, eq } from 'drizzle-orm'
import { db, type Reader, type Tx, write } from '../database'
import { cloudNow } from '../database/cloud/cloudTime'
import { ownedBy } from '../database/query/conditions'
import { newRecord } from '../database/records/newRecord'
import { historialMetas, type MetaVenta, metasVentas } from '../database/tables'
import { DAY } from '../lib/dates'
import { deriveId } from '../lib/ids'
import { getRangoFechasPeriodo } from './periods'
import { calcularProgresoMeta } from './progress'
import { writeMeta } from './results'

/** The length in days that no period reaches, not even one with a changed clock. */
const TOO_LONG = {
  diario: 2,
  semanal: 8,
  mensual: 32,
  trimestral: 93,
}

/**
 * Whether a recurring goal has to be moved into the current period. Mostly its own one has ended. It may also begin in the
 * future, where a phone with a wrong clock has renewed it; more than a day, as the clocks and time zones of two phones differ
 * a little. Or it is too long: the goal was changed from monthly to weekly, and a phone that didn't know gave it a month.
 */
export const isRenewable = (meta: MetaVenta, now: number): boolean => {
  const { isRepetitiva, tipoPeriodo, fechaInicio, fechaFin } = meta
  const isTooLong = fechaFin - fechaInicio > TOO_LONG[tipoPeriodo] * DAY
  return !!isRepetitiva && (fechaFin < now || fechaInicio > now + DAY || isTooLong)
}

/**
 * Stores what recurring goals have reached in the period that has ended, and moves them into the current one. Each device
 * does so, with the same result. Gives whether any goal was moved.
 */
export async function renovarMetasRecurrentesSiExpiradas(
  ownerId: string,
  now: number = cloudNow(),
): Promise<boolean> {
  const isRecurring = and(ownedBy(metasVentas, ownerId), eq(metasVentas.isRepetitiva, true))
  const readDue = async (reader: Reader) =>
    (await reader.select().from(metasVentas).where(isRecurring)).filter((meta) => isRenewable(meta, now))
  try {
    if (!(await readDue(db)).length) return false
    await write('renovarMetasRecurrentes', async (tx) => {
      for (const meta of await readDue(tx)) {
        if (meta.fechaFin < now) await keepResult(tx, meta, now)
        await tx
          .update(metasVentas)
          .set({
            ...getRangoFechasPeriodo(meta.tipoPeriodo, now),
            ultimoHitoNotificado: 0,
          })
          .where(eq(metasVentas.id, meta.id))
      }
    })
    return true
  } catch (error) {
    console.error('[metas] recurring goals could not be renewed:', error)
    return false
  }
}

/** Stores what a goal has reached in its period, which is over. */
export async function keepResult(tx: Tx, meta: MetaVenta, now: number) {
  const { id, userId, fechaInicio, fechaFin, montoObjetivo } = meta
  const { montoActual, porcentaje, cumplida } = await calcularProgresoMeta(tx, meta, fechaFin)
  await tx.insertOnce(historialMetas, {
    ...newRecord(userId, now),
    id: deriveId(userId, 'periodo', id, fechaInicio),
    metaId: id,
    meta: writeMeta(meta),
    fechaInicio,
    fechaFin,
    objetivo: montoObjetivo,
    totalAlcanzado: montoActual,
    porcentajeAlcanzado: porcentaje,
    cumplida,
  })
}
