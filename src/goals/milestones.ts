import { and, eq, gte, isNull, lt, lte, ne, or } from 'drizzle-orm'
import { db, write } from '../database'
import { cloudNow } from '../database/cloud/cloudTime'
import { ownedBy } from '../database/query/conditions'
import { hitosHabilitadosArray, type MetaVenta, metasVentas } from '../database/tables'
import { deriveId } from '../lib/ids'
import {
  type NotificationPayload,
  sendBusinessNotification,
} from '../session/notifications/NotificationService'
import { useNotificationsStore } from '../session/notifications/useNotificationsStore'
import { formatValorObjetivo } from './formatValorObjetivo'
import { PROGRESS_COLUMNS } from './metasService'
import { type ProgresoMeta, readProgresos } from './progress'
import { renovarMetasRecurrentesSiExpiradas } from './renewal'

/** After each sale and instalment of this device: tells the business which milestones its goals have reached. Never fails. */
export async function evaluarMetasDeVenta(ownerId: string | null): Promise<void> {
  if (!ownerId) return
  try {
    const now = cloudNow()
    await renovarMetasRecurrentesSiExpiradas(ownerId, now)
    const running = await db
      .select()
      .from(metasVentas)
      .where(
        and(
          ownedBy(metasVentas, ownerId),
          eq(metasVentas.activa, true),
          lte(metasVentas.fechaInicio, now),
          gte(metasVentas.fechaFin, now),
        ),
      )
    const progresos = await readProgresos(db, running, now)
    for (const [index, meta] of running.entries()) {
      const progreso = progresos[index]!
      const hito = highestReached(meta, progreso)
      const isNew = hito > announcedIn(meta)
      if (isNew && (await keepMilestone(meta, hito))) announce(ownerId, meta, progreso, hito)
    }
  } catch (error) {
    console.error('[metas] goals could not be evaluated:', error)
  }
}

/** The highest enabled milestone that a goal has passed; 0 for none. Those below it are not announced any more. */
const highestReached = (meta: MetaVenta, { porcentaje }: ProgresoMeta): number =>
  Math.max(0, ...hitosHabilitadosArray(meta).filter((hito) => hito <= porcentaje))

/**
 * The highest milestone that was announced in the present period of a goal. A phone that was offline when the month changed
 * may have stored one of the last period: that counts as 0.
 */
const announcedIn = ({ ultimoHitoNotificado, hitoFechaFin, fechaFin }: MetaVenta): number =>
  hitoFechaFin && hitoFechaFin !== fechaFin ? 0 : (ultimoHitoNotificado ?? 0)

/**
 * Stores that a milestone was announced. Gives false if it was before, or if the goal has another period or target by now:
 * two sales may be looked at simultaneously.
 */
async function keepMilestone({ id, fechaFin, montoObjetivo }: MetaVenta, hito: number) {
  const { ultimoHitoNotificado, hitoFechaFin } = metasVentas
  const isNew = and(
    eq(metasVentas.id, id),
    eq(metasVentas.fechaFin, fechaFin),
    eq(metasVentas.montoObjetivo, montoObjetivo),
    or(isNull(ultimoHitoNotificado), lt(ultimoHitoNotificado, hito), ne(hitoFechaFin, fechaFin)),
  )
  const kept = await write('actualizarHitoMeta', (tx) =>
    tx
      .update(metasVentas)
      .set({ ultimoHitoNotificado: hito, hitoFechaFin: fechaFin })
      .where(isNew)
      .returning(),
  )
  return kept.length > 0
}

/**
 * Tells the business of a milestone. Several phones may do so, if they were offline or have renewed the goal late: all give
 * the notice the same key, so it is shown once.
 */
function announce(ownerId: string, meta: MetaVenta, progreso: ProgresoMeta, hito: number) {
  // An id in the cloud has no slash, and not much more than a thousand letters.
  const measure = PROGRESS_COLUMNS.map((name) => meta[name])
    .join('-')
    .replace(/[^\w.-]/g, '')
    .slice(0, 1000)
  const key = deriveId(ownerId, 'hito', meta.id, hito, measure)
  const { notifications, addNotification } = useNotificationsStore.getState()
  if (notifications.some((known) => known.key === key)) return
  const notice: NotificationPayload = {
    key,
    ...noticeOf(meta, progreso, hito),
    alertSwitch: 'metasVentasAlertEnabled',
    data: { screen: 'MetasVentas', metaId: meta.id },
  }
  addNotification({ ...notice, businessId: ownerId })
  void sendBusinessNotification(ownerId, notice)
}

function noticeOf(
  meta: MetaVenta,
  { montoActual, restante, porcentaje }: ProgresoMeta,
  hito: number,
): Pick<NotificationPayload, 'titulo' | 'mensaje' | 'tipo'> {
  const name = `"${meta.nombre}"`
  const reached = formatValorObjetivo(montoActual, meta)
  if (hito >= 120) {
    return {
      titulo: `🚀 ¡Meta Superada! (${hito}%)`,
      mensaje: `La meta ${name} ha superado el objetivo con ${reached} (${porcentaje}% alcanzado). ¡Felicidades!`,
      tipo: 'success',
    }
  }
  if (hito >= 100) {
    return {
      titulo: '🏆 ¡Meta de Ventas Alcanzada!',
      mensaje: `¡Objetivo cumplido! Se ha alcanzado el 100% en ${name} con ${reached}.`,
      tipo: 'success',
    }
  }
  if (hito >= 80) {
    return {
      titulo: `🔥 ¡Ya casi! Meta al ${hito}%`,
      mensaje: `${name} se encuentra al ${porcentaje}%. Faltan ${formatValorObjetivo(restante, meta)} para el objetivo.`,
      tipo: 'info',
    }
  }
  return {
    titulo: `📈 Meta al ${hito}%`,
    mensaje: `${name} alcanzó el ${porcentaje}% del objetivo acumulando ${reached}.`,
    tipo: 'info',
  }
}
