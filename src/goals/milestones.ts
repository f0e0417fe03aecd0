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
import { MEASURE } from './metasService'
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

/** The ones below it were passed on the way: nobody needs to hear of them any more. */
const highestReached = (meta: MetaVenta, { porcentaje }: ProgresoMeta): number =>
  Math.max(0, ...hitosHabilitadosArray(meta).filter((hito) => hito <= porcentaje))

/** What a phone that was offline over the turn of the month has announced of the old one says nothing of the new. */
const announcedIn = ({ ultimoHitoNotificado, hitoFechaFin, fechaFin }: MetaVenta): number =>
  hitoFechaFin && hitoFechaFin !== fechaFin ? 0 : (ultimoHitoNotificado ?? 0)

/** False if it was announced before, or the goal has another period or target by now: two sales may come at once. */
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
 * Two phones without a connection may both reach it, and one that renews the goal late makes the others forget what was
 * announced: by its key the notice still arrives once.
 */
function announce(ownerId: string, meta: MetaVenta, progreso: ProgresoMeta, hito: number) {
  // The cloud takes no slash in an id, and nothing much longer.
  const measure = MEASURE.map((name) => meta[name])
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
