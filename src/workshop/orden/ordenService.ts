import { write } from '../../database'
import { TallerAuditAction } from '../../ledger/audit/movementAudit'
import { editRepair } from '../../ledger/repairs/repairEvents'
import { readActiveOrden } from '../../ledger/repairs/repairSale'
import { formatDateTime12h } from '../../lib/dates'
import { changeOfEstado, recordOrdenAudit } from '../ordenTrail'

/**
 * The states that change nothing but the order. With the other two, delivered and cancelled, money or goods may move.
 */
export type Fase = 'pendiente' | 'en_reparacion' | 'listo'

/** Moves an order on, or back. What a delivered one has paid stays paid. */
export const changeEstado = (ordenId: string, estado: Fase) =>
  write('cambiarEstadoTaller', async (tx) => {
    const before = await readActiveOrden(tx, ordenId)
    const repair = await editRepair(tx, ordenId, { estado })
    const change = changeOfEstado(before, repair.orden)
    await recordOrdenAudit(tx, repair, TallerAuditAction.CAMBIO_ESTADO, {
      resumen: `Fase actualizada a "${change.valorNuevo}"`,
      cambios: [change],
    })
  })

/** Promises the customer another moment, or none. */
export const updateFechaPrometida = (ordenId: string, fechaPrometida: number | null) =>
  write('cambiarFechaPrometida', async (tx) => {
    const before = await readActiveOrden(tx, ordenId)
    const repair = await editRepair(tx, ordenId, { fechaPrometida })
    const valorNuevo = inWords(fechaPrometida)
    await recordOrdenAudit(tx, repair, TallerAuditAction.EDICION, {
      resumen: `Fecha prometida reprogramada a: ${valorNuevo}`,
      cambios: [
        {
          campo: 'fecha_prometida',
          etiqueta: 'Fecha de entrega acordada',
          valorAnterior: inWords(before.fechaPrometida),
          valorNuevo,
        },
      ],
    })
  })

const inWords = (moment: number | null) => (moment ? formatDateTime12h(moment) : 'Sin fecha')
