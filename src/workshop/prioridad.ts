import { cloudNow } from '../database/cloud/cloudTime'
import type { OrdenServicio } from '../database/tables'
import { DAY, formatDateTimeShort, formatTime12h, HOUR, startOfDay } from '../lib/dates'
import type { ColorName, IconName } from '../ui'

type Promised = Pick<OrdenServicio, 'estado' | 'fechaPrometida'>

export interface Prioridad {
  tipo:
    | 'cerrado'
    | 'sin_fecha'
    | 'listo_en_tiempo'
    | 'listo_esperando_cliente'
    | 'en_tiempo'
    | 'vence_hoy'
    | 'vencido_taller'
  label: string
  /** The same in a few words. */
  badgeLabel: string
  color: ColorName
  icon: IconName
}

/** How many midnights lie between two moments. Not every day has 24 hours. */
const daysBetween = (from: number, to: number) => Math.round((startOfDay(to) - startOfDay(from)) / DAY)

/** Delivered or cancelled: nothing is done on it any more. */
export const isClosed = ({ estado }: Pick<OrdenServicio, 'estado'>) =>
  estado === 'entregado' || estado === 'cancelado'

/** Back in the workshop after it was delivered, as under its warranty. */
export const isBackAgain = (orden: Pick<OrdenServicio, 'estado' | 'fechaEntrega'>) =>
  !isClosed(orden) && !!orden.fechaEntrega

/** How urgent a repair is, by the day and hour that it was promised for. */
export function getPrioridadOrden(orden: Promised, now: number): Prioridad {
  const { estado, fechaPrometida } = orden
  if (isClosed(orden)) {
    return {
      tipo: 'cerrado',
      label: 'Orden concluida',
      badgeLabel: 'Concluido',
      color: 'textSecondary',
      icon: 'check-all',
    }
  }
  if (!fechaPrometida) {
    return {
      tipo: 'sin_fecha',
      label: 'Sin fecha estimada de entrega',
      badgeLabel: 'Sin fecha límite',
      color: 'textSecondary',
      icon: 'clock-outline',
    }
  }
  const short = formatDateTimeShort(fechaPrometida)
  if (fechaPrometida < now) {
    const days = daysBetween(fechaPrometida, now)
    const hours = Math.round((now - fechaPrometida) / HOUR)
    const [late, brief] = days ? [`${days} día(s)`, `${days}d`] : [`${hours} hora(s)`, `${hours}h`]
    return estado === 'listo'
      ? {
          tipo: 'listo_esperando_cliente',
          label: `Listo para entrega (Esperando al cliente hace ${late})`,
          badgeLabel: `📦 Listo / Esperando cliente (${brief})`,
          color: 'purpleVibrant',
          icon: 'package-variant-closed',
        }
      : {
          tipo: 'vencido_taller',
          label: `Atrasado por ${late} (Compromiso: ${short})`,
          badgeLabel: `⚠️ Atrasado hace ${brief}`,
          color: 'danger',
          icon: 'alert-circle-outline',
        }
  }
  if (estado === 'listo') {
    return {
      tipo: 'listo_en_tiempo',
      label: `Listo para entrega (Compromiso: ${short})`,
      badgeLabel: 'Listo para entrega',
      color: 'success',
      icon: 'check-circle-outline',
    }
  }
  const days = daysBetween(now, fechaPrometida)
  if (days) {
    return {
      tipo: 'en_tiempo',
      label: `Entrega estimada: ${short}`,
      badgeLabel: days === 1 ? '⏱️ Entrega mañana' : `⏱️ Entrega en ${days}d`,
      color: 'success',
      icon: 'clock-outline',
    }
  }
  const time = formatTime12h(fechaPrometida)
  return {
    tipo: 'vence_hoy',
    label: `Vence hoy a las ${time}`,
    badgeLabel: `⏱️ Vence hoy ${time}`,
    color: 'orangeWarning',
    icon: 'clock-alert-outline',
  }
}

/**
 * The order in which a workshop works: what is late, what is promised, what has no date, what waits for its customer,
 * and last what is closed. Within each the earliest promise comes first.
 */
export function sortOrdenesPorPrioridad<Orden extends Promised>(
  ordenes: readonly Orden[],
  now: number,
): Orden[] {
  const rank = (orden: Orden) => {
    const { estado, fechaPrometida } = orden
    if (isClosed(orden)) return 5
    if (estado === 'listo') return fechaPrometida ? 4 : 3
    if (!fechaPrometida) return 2
    return fechaPrometida < now ? 0 : 1
  }
  return [...ordenes].sort((a, b) => rank(a) - rank(b) || (a.fechaPrometida ?? 0) - (b.fechaPrometida ?? 0))
}

/** When a repair is promised for, unless somebody says otherwise. */
export function getDefaultFechaPrometida(dias = 0, horas = 2, desde = cloudNow()): number {
  const date = new Date(desde)
  date.setDate(date.getDate() + Math.max(0, dias))
  return date.setHours(date.getHours() + horas)
}
