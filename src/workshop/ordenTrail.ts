import type { Tx } from '../database'
import type { Movimiento, OrdenServicio } from '../database/tables'
import type { AuditDetails } from '../ledger/audit/auditDetails'
import {
  getCurrentUserInfo,
  recordMovementAudit,
  type TallerAuditAction,
} from '../ledger/audit/movementAudit'
import { lookUp } from '../lib/lookUp'
import { plainMoney } from '../lib/money'
import { counted } from '../lib/text'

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

/** The fields whose changes the audit trail lists: their names there, and their texts. */
const AUDITED: [campo: string, etiqueta: string, textOf: (orden: OrdenServicio) => string][] = [
  ['cliente', 'Cliente', ({ clienteNombre }) => clienteNombre],
  ['equipo', 'Equipo / Modelo', ({ tipoEquipo, modelo }) => `${tipoEquipo} ${modelo}`],
  ['costo', 'Presupuesto', ({ costoReparacion }) => plainMoney(costoReparacion)],
  ['falla', 'Falla reportada', ({ fallaReportada }) => fallaReportada],
  ['color', 'Color', ({ color }) => color || 'Sin especificar'],
  ['numero_serie', 'No. Serie/IMEI', ({ numeroSerie }) => numeroSerie || 'Sin especificar'],
  ['dias_garantia', 'Garantía', ({ diasGarantia }) => counted(diasGarantia, 'día', 'días')],
]

/** What was changed in the receipt of an order, for the `cambios` of an entry in the audit trail. */
export const describeChanges = (before: OrdenServicio, after: OrdenServicio) =>
  AUDITED.map(([campo, etiqueta, textOf]) => ({
    campo,
    etiqueta,
    valorAnterior: textOf(before),
    valorNuevo: textOf(after),
  })).filter(({ valorAnterior, valorNuevo }) => valorAnterior !== valorNuevo)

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
