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

/** More days than a period has. */
const TOO_LONG = {
  diario: 2,
  semanal: 8,
  mensual: 32,
  trimestral: 93,
}

/**
 * Whether a goal counts another period than the current one. It lies in the future where a phone renewed it whose clock was
 * wrong, and it is too long where one renewed it for a month that had not heard yet of the week it is for now. The clocks of
 * two phones, and the zones they are in, always differ a little.
 */
export const isRenewable = (meta: MetaVenta, now: number): boolean => {
  const { isRepetitiva, tipoPeriodo, fechaInicio, fechaFin } = meta
  const isTooLong = fechaFin - fechaInicio > TOO_LONG[tipoPeriodo] * DAY
  return !!isRepetitiva && (fechaFin < now || fechaInicio > now + DAY || isTooLong)
}

/**
 * Notes what recurring goals have reached in their ended period, and moves them into the current one. Each device may do
 * so, and all arrive at the same. Gives whether there was any.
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

async function keepResult(tx: Tx, meta: MetaVenta, now: number) {
  const { id, userId, fechaInicio, fechaFin, montoObjetivo } = meta
  const { montoActual, porcentaje, cumplida } = await calcularProgresoMeta(tx, meta, fechaFin)
  await tx.insertOnce(historialMetas, {
    ...newRecord(userId, now),
    id: deriveId(userId, 'periodo', id, fechaInicio),
    metaId: id,
    fechaInicio,
    fechaFin,
    objetivo: montoObjetivo,
    totalAlcanzado: montoActual,
    porcentajeAlcanzado: porcentaje,
    cumplida,
  })
}
