import type { Tx } from '../database'
import type { Movimiento, OrdenServicio } from '../database/tables'
import type { AuditDetails } from '../ledger/audit/auditDetails'
import {
  getCurrentUserInfo,
  recordMovementAudit,
  type TallerAuditAction,
} from '../ledger/audit/movementAudit'
import { lookUp } from '../lib/lookUp'

/** The states of a repair, as the trail names them. */
const ESTADO_ORDEN_LABELS: Record<OrdenServicio['estado'], string> = {
  pendiente: 'Recibido / Pendiente',
  en_reparacion: 'En Reparación / Proceso',
  listo: 'Listo para Entrega',
  entregado: 'Entregado al Cliente',
  cancelado: 'Cancelado / No Reparable',
}

/** The change of an order's state, for the `cambios` of an entry in the audit trail. */
export const changeOfEstado = (before: OrdenServicio, now: OrdenServicio) => ({
  campo: 'estado',
  etiqueta: 'Fase de la orden',
  valorAnterior: lookUp(ESTADO_ORDEN_LABELS, before.estado) ?? before.estado,
  valorNuevo: ESTADO_ORDEN_LABELS[now.estado],
})

/** Adds an entry to the audit trail of a repair and its sale. Belongs into the same write as the change. */
export const recordOrdenAudit = async (
  tx: Tx,
  { orden, venta }: { orden: OrdenServicio; venta?: Movimiento },
  tipoAccion: (typeof TallerAuditAction)[keyof typeof TallerAuditAction],
  detallesObj: AuditDetails,
) =>
  recordMovementAudit(tx, {
    ordenServicio: orden,
    movimiento: venta,
    usuario: await getCurrentUserInfo(tx),
    tipoAccion,
    detallesObj,
    ownerUserId: orden.userId,
  })
