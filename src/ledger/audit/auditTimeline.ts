import { and, eq, or } from 'drizzle-orm'
import { db, type LiveResult, useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { alive } from '../../database/query/conditions'
import {
  type MovimientoHistorial,
  movimientoHistorial,
  movimientos,
  type OrdenServicio,
  ordenesServicio,
} from '../../database/tables'
import { formatMoney } from '../../lib/money'
import { type AuditDetails, readDetails } from './auditDetails'

export interface AuditedRecord {
  movimientoId?: string | null
  ordenServicioId?: string | null
}

export interface TimelineEntry {
  id: string
  accion: string
  usuario: string
  fecha: number
  details: AuditDetails
}

interface Timeline extends Pick<LiveResult<unknown>, 'error' | 'retry'> {
  /** Newest first. Missing while they are loading. */
  entries?: TimelineEntry[]
  /** The repair order was made before there was an audit trail. */
  isOlderThanTrail?: boolean
}

/** The audit trail of a document, or of a repair order and its sale. */
export function useAuditTimeline({ movimientoId, ordenServicioId }: AuditedRecord): Timeline {
  // Without an id nothing is read: '' would find the entries of all repair orders that have no sale.
  const trail = useLive(
    movimientoId || ordenServicioId
      ? db
          .select()
          .from(movimientoHistorial)
          .where(
            and(
              alive(movimientoHistorial),
              or(
                ordenServicioId ? eq(movimientoHistorial.ordenServicioId, ordenServicioId) : undefined,
                movimientoId ? eq(movimientoHistorial.movimientoId, movimientoId) : undefined,
              ),
            ),
          )
      : undefined,
  )
  const ordenes = useLive(
    ordenServicioId
      ? db.select().from(ordenesServicio).where(eq(ordenesServicio.id, ordenServicioId))
      : undefined,
  )
  const documentos = useLive(
    movimientoId && !ordenServicioId
      ? db.select().from(movimientos).where(eq(movimientos.id, movimientoId))
      : undefined,
  )
  if (!movimientoId && !ordenServicioId) return { entries: [] }
  const { data, error, retry } = joinReads({
    trail,
    ordenes: ordenServicioId ? ordenes : undefined,
    documentos: ordenServicioId ? undefined : documentos,
  })
  if (!data) return { error, retry }
  if (data.trail.length) return { entries: data.trail.map(toEntry).sort((a, b) => b.fecha - a.fecha) }

  const [orden] = data.ordenes ?? []
  if (orden) return { entries: [receptionOf(orden)], isOlderThanTrail: true }
  return {
    entries: (data.documentos ?? []).map(({ id, creadoPorNombre, fecha }) => ({
      id,
      accion: 'Creación',
      usuario: creadoPorNombre || 'Usuario',
      fecha,
      details: { resumen: 'Creación inicial del documento' },
    })),
  }
}

const toEntry = (entry: MovimientoHistorial): TimelineEntry => ({
  id: entry.id,
  accion: entry.tipoAccion || 'Modificación',
  usuario: entry.usuarioNombre || 'Usuario',
  fecha: entry.fecha || entry.createdAt,
  details: readDetails(entry.detalles),
})

/** A first entry made from the order itself, for orders older than the audit trail. */
function receptionOf(orden: OrdenServicio): TimelineEntry {
  const { numeroOrden, tipoEquipo, modelo, clienteNombre, costoReparacion } = orden
  return {
    id: orden.id,
    accion: 'Creación',
    usuario: orden.creadoPorNombre || 'Registro inicial previo',
    fecha: orden.fechaIngreso || orden.createdAt,
    details: {
      resumen: `Orden #${numeroOrden} creada: ${tipoEquipo} ${modelo} (${clienteNombre}) - Presupuesto: ${formatMoney(costoReparacion)}`,
    },
  }
}
