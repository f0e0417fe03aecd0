import { and, eq, lt } from 'drizzle-orm'
import { db, write } from '../database'
import { ownedBy } from '../database/conditions'
import { newRecord } from '../database/newRecord'
import { historialMetas, metasVentas } from '../database/tables'
import { deriveId } from '../lib/ids'
import { cloudNow } from '../session/sync/cloudTime'
import { getRangoFechasPeriodo } from './periods'
import { calcularProgresoMeta } from './progress'

/**
 * Notes what recurring goals have reached in their ended period, and moves them into the current one. Each device may do
 * so, and all arrive at the same. Gives whether there was any.
 */
export async function renovarMetasRecurrentesSiExpiradas(
  ownerId: string,
  now: number = cloudNow(),
): Promise<boolean> {
  const isDue = and(
    ownedBy(metasVentas, ownerId),
    eq(metasVentas.isRepetitiva, true),
    lt(metasVentas.fechaFin, now),
  )
  try {
    if (!(await db.$count(metasVentas, isDue))) return false
    await write('renovarMetasRecurrentes', async (tx) => {
      for (const meta of await tx.select().from(metasVentas).where(isDue)) {
        const { id, fechaInicio, fechaFin, montoObjetivo } = meta
        const { montoActual, porcentaje, cumplida } = await calcularProgresoMeta(tx, meta, fechaFin)
        await tx.insertOnce(historialMetas, {
          ...newRecord(ownerId, now),
          id: deriveId(ownerId, 'periodo', id, fechaInicio),
          ...{ metaId: id, fechaInicio, fechaFin, objetivo: montoObjetivo },
          ...{ totalAlcanzado: montoActual, porcentajeAlcanzado: porcentaje, cumplida },
        })
        await tx
          .update(metasVentas)
          .set({
            ...getRangoFechasPeriodo(meta.tipoPeriodo, now),
            ultimoHitoNotificado: 0,
            lastModifiedAt: now,
          })
          .where(eq(metasVentas.id, id))
      }
    })
    return true
  } catch (error) {
    console.error('[metas] recurring goals could not be renewed:', error)
    return false
  }
}
