import { write } from '../../database'
import type { OrdenServicio } from '../../database/tables'
import { TallerAuditAction } from '../../ledger/audit/movementAudit'
import { editRepair } from '../../ledger/repairs/repairEvents'
import { readActiveOrden } from '../../ledger/repairs/repairSale'
import { formatDateTime12h } from '../../lib/dates'
import { changeOfEstado, describeChanges, recordOrdenAudit } from '../ordenTrail'

/**
 * The states that change nothing but the order. With the other two, delivered and cancelled, money or goods may move.
 */
export type Fase = 'pendiente' | 'en_reparacion' | 'listo'

/**
 * Moves an order on, or back. A delivered one that comes back is promised for another moment, or none. What was paid for
 * it stays paid.
 */
export const changeEstado = (ordenId: string, estado: Fase, fechaPrometida?: number | null) =>
  write('cambiarEstadoTaller', async (tx) => {
    const before = await readActiveOrden(tx, ordenId)
    const isPromisedAnew = fechaPrometida !== undefined
    // A quick second tap.
    if (before.estado === estado && !isPromisedAnew) return
    const repair = await editRepair(tx, ordenId, isPromisedAnew ? { estado, fechaPrometida } : { estado })
    const change = changeOfEstado(before, repair.orden)
    await recordOrdenAudit(tx, repair, TallerAuditAction.CAMBIO_ESTADO, {
      resumen: `Fase actualizada a "${change.valorNuevo}"`,
      cambios: [
        change,
        // A warranty that has run out is gone.
        ...describeChanges(before, repair.orden),
        ...(isPromisedAnew ? [changeOfFecha(before, repair.orden)] : []),
      ],
    })
  })

/** Promises the customer another moment, or none. */
export const updateFechaPrometida = (ordenId: string, fechaPrometida: number | null) =>
  write('cambiarFechaPrometida', async (tx) => {
    const before = await readActiveOrden(tx, ordenId)
    const repair = await editRepair(tx, ordenId, { fechaPrometida })
    const change = changeOfFecha(before, repair.orden)
    await recordOrdenAudit(tx, repair, TallerAuditAction.EDICION, {
      resumen: `Fecha prometida reprogramada a: ${change.valorNuevo}`,
      cambios: [change],
    })
  })

const changeOfFecha = (before: OrdenServicio, now: OrdenServicio) => ({
  campo: 'fecha_prometida',
  etiqueta: 'Fecha de entrega acordada',
  valorAnterior: inWords(before.fechaPrometida),
  valorNuevo: inWords(now.fechaPrometida),
})

const inWords = (moment: number | null) => (moment ? formatDateTime12h(moment) : 'Sin fecha')
