import { write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { newRecord } from '../../database/records/newRecord'
import { type OrdenServicio, ordenesServicio } from '../../database/tables'
import type { AuditDetails } from '../../ledger/audit/auditDetails'
import { getCurrentUserInfo, TallerAuditAction } from '../../ledger/audit/movementAudit'
import { repairBalance } from '../../ledger/repairs/repairBalance'
import { editRepair, receiveRepair } from '../../ledger/repairs/repairEvents'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { differences } from '../../lib/differences'
import { formatMoney, plainMoney, roundMoney } from '../../lib/money'
import { workplace, workplaceIn } from '../../session/business/workplace'
import { sendBusinessNotification } from '../../session/notifications/NotificationService'
import { inStore } from '../../session/tiendas/tiendasQueries'
import { describeChanges, recordOrdenAudit } from '../ordenTrail'
import { getNextFolioTaller } from '../tallerFolioService'
import { findOrCreateCliente, telefonoOf } from './reciboCliente'
import { type ReciboForm, type TallerSettings, toColumns } from './reciboForm'
import { keepFotos, sendFotos } from './reciboFotos'

// What unlocks a device stands in its order and nowhere else: not in the trail, and not in a notice.

/**
 * Receives a device: order, customer, sale, deposit and parts are one write. The page gives the id, so that a second
 * try can't make a second order.
 */
export async function createRecibo(
  id: string,
  form: ReciboForm,
  settings: TallerSettings,
  openedInTiendaId?: string,
): Promise<OrdenServicio> {
  const { ownerId, tiendaId } = await workplaceIn(openedInTiendaId)
  const kept = await keepFotos(form.fotos)
  const columns = { ...toColumns(form, settings), fotos: JSON.stringify([...kept.keys()]) }
  const abono = roundMoney(form.abono ?? 0)
  const saved = await write('guardarReciboTaller', async (tx) => {
    const now = cloudNow()
    const usuario = await getCurrentUserInfo(tx)
    const estado = 'pendiente'
    await tx.insert(ordenesServicio).values({
      ...newRecord(ownerId, now),
      id,
      ...columns,
      clienteId: columns.clienteId ?? (await findOrCreateCliente(tx, ownerId, columns)),
      clienteTelefono: await telefonoOf(tx, form, columns.clienteTelefono),
      numeroOrden: await getNextFolioTaller(tx, ownerId),
      fotosPurgadas: false,
      abono,
      saldoPendiente: repairBalance({ ...columns, abono, estado }, null).owed,
      metodoPagoAbono: abono > 0 ? form.metodoPagoAbono : null,
      estado,
      fechaIngreso: now,
      tiendaId,
      creadoPorNombre: usuario.nombre,
      creadoPorId: usuario.id,
    })
    const parts = form.refacciones.map(({ producto, cantidad }) => ({
      productoId: producto.id,
      cantidad,
      precioUnitario: producto.precioPublico,
    }))
    const { orden, venta } = await receiveRepair(tx, id, parts)
    await recordOrdenAudit(tx, { orden, venta }, TallerAuditAction.CREACION, describeNew(orden, form))
    return orden
  })
  void notifyNewRecibo(saved)
  void sendFotos(saved, kept)
  return saved
}

function describeNew(orden: OrdenServicio, { refacciones }: ReciboForm): AuditDetails {
  const { numeroOrden, tipoEquipo, modelo, clienteNombre, costoReparacion, abono } = orden
  const deposit = abono > 0 ? `, Anticipo: ${plainMoney(abono)}` : ''
  return {
    resumen: `Orden #${numeroOrden} creada: ${tipoEquipo} ${modelo} (${clienteNombre}) - Presupuesto: ${plainMoney(costoReparacion)}${deposit}`,
    totalNuevo: costoReparacion,
    productosModificados: refacciones.length
      ? refacciones.map(({ producto, cantidad }) => ({
          nombre: producto.nombre,
          cantidadAnterior: 0,
          cantidadNueva: cantidad,
          diferenciaCantidad: cantidad,
          precioNuevo: producto.precioPublico,
          tipo: 'agregado',
        }))
      : undefined,
  }
}

async function notifyNewRecibo(orden: OrdenServicio) {
  const { id, userId, tiendaId, numeroOrden, tipoEquipo, modelo, clienteNombre, fallaReportada } = orden
  const { costoReparacion, abono } = orden
  const facts = [
    `${tipoEquipo} ${modelo}`,
    `Cliente: ${clienteNombre}`,
    `Falla: ${fallaReportada}`,
    costoReparacion > 0 && `Total: ${formatMoney(costoReparacion)}`,
    abono > 0 && `Anticipo: ${formatMoney(abono)}`,
  ]
  await sendBusinessNotification(userId, {
    titulo: `🛠️ Nuevo Recibo de Taller #${numeroOrden}${await inStore(tiendaId)}`,
    mensaje: facts.filter(Boolean).join(' — '),
    tipo: 'info',
    alertSwitch: 'nuevoReciboTallerAlertEnabled',
    screen: 'DetalleOrdenTaller',
    data: { ordenId: id },
  })
}

/** Saves what was changed in the order that `before` was loaded from. */
export async function updateRecibo(
  id: string,
  before: ReciboForm,
  form: ReciboForm,
  settings: TallerSettings,
): Promise<void> {
  const { ownerId } = workplace()
  const kept = await keepFotos(form.fotos)
  const columns = toColumns(form, settings)
  const changes: Partial<OrdenServicio> = differences(toColumns(before, settings), columns)
  if (changes.fotos) changes.fotos = JSON.stringify([...kept.keys()])
  const names = Object.keys(changes)
  if (names.length) {
    await writeMoney('guardarReciboTaller', { ordenServicioId: id }, async (tx) => {
      if (!columns.clienteId) changes.clienteId = await findOrCreateCliente(tx, ownerId, columns)
      const { orden, venta } = await editRepair(tx, id, changes)
      const earlier = { ...orden, ...toColumns(before, settings) }
      await recordOrdenAudit(tx, { orden, venta }, TallerAuditAction.EDICION, {
        resumen: `Orden #${orden.numeroOrden} modificada: ${orden.tipoEquipo} ${orden.modelo}`,
        totalAnterior: earlier.costoReparacion,
        totalNuevo: orden.costoReparacion,
        diferenciaTotal: roundMoney(orden.costoReparacion - earlier.costoReparacion),
        cambios: describeChanges(earlier, orden),
      })
    })
  }
  void sendFotos({ id, fotos: JSON.stringify([...kept.keys()]) }, kept)
}
