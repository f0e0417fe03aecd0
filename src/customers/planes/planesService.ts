import { and, eq, ne } from 'drizzle-orm'
import { db, write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { type Abono, clientes, movimientos, WorkshopSaleState } from '../../database/tables'
import { deleteAbono, recordAbono } from '../../ledger/plans/abonos'
import { type PayBack, payBackRepair, payBackSale } from '../../ledger/plans/payBack'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { formatMoney } from '../../lib/money'
import { requirePermission } from '../../session/business/permissions'
import { openBusiness, requireStore, workplaceIn } from '../../session/business/workplace'
import { sendBusinessNotification } from '../../session/notifications/NotificationService'
import { inStore } from '../../session/tiendas/tiendasQueries'

/** Whoever sells, or corrects sales, takes what customers pay on them later. One of these rights is enough. */
export const PLAN_RIGHTS = ['ventas_crear', 'ventas_editar'] as const

/** Saves an instalment. The money goes into the till of the store where its sheet was opened. */
export async function createAbono(
  movimientoId: string,
  abono: Pick<Abono, 'monto' | 'metodoPago'> & { fecha?: number },
  openedInTiendaId?: string,
): Promise<void> {
  await requirePermission(...PLAN_RIGHTS)
  const tiendaId = openedInTiendaId && (await workplaceIn(openedInTiendaId)).tiendaId
  const owed = await writeMoney('crearAbono', { movimientoId }, (tx) =>
    recordAbono(tx, movimientoId, { ...abono, tiendaId }),
  )
  void tellOfAbono(movimientoId, tiendaId || null, abono.monto, owed)
}

/** Tells the business how much was paid, by whom, and in which store. */
async function tellOfAbono(movimientoId: string, tiendaId: string | null, monto: number, owed: number) {
  const ownerId = openBusiness()
  const amount = formatMoney(monto)
  const [where, [customer]] = await Promise.all([
    inStore(tiendaId),
    db
      .select({ nombre: clientes.nombre })
      .from(movimientos)
      .innerJoin(clientes, eq(clientes.id, movimientos.clienteId))
      .where(eq(movimientos.id, movimientoId))
      .catch(() => []),
  ])
  const who = customer ? `\nCliente: ${customer.nombre}` : ''
  const alertSwitch = 'abonosVencidosAlertEnabled'
  void sendBusinessNotification(
    ownerId,
    owed > 0
      ? {
          titulo: `💳 Abono registrado${where}`,
          mensaje: `Abono de ${amount} registrado. Saldo pendiente: ${formatMoney(owed)}.${who}`,
          tipo: 'info',
          alertSwitch,
        }
      : {
          titulo: `✅ Plan de pago liquidado${where}`,
          mensaje: `Se registró un abono de ${amount} y el plan quedó completamente pagado.${who}`,
          tipo: 'success',
          alertSwitch,
        },
  )
}

/**
 * Pays back what a customer has paid too much. The money comes out of the till of the store where the sheet was opened.
 */
export async function devolverSaldo(
  { movimientoId, ordenServicioId }: { movimientoId: string; ordenServicioId?: string },
  payBack: Omit<PayBack, 'tiendaId'>,
  openedInTiendaId?: string,
): Promise<void> {
  await requirePermission(...PLAN_RIGHTS)
  const { tiendaId } = await workplaceIn(openedInTiendaId)
  await writeMoney('devolverSaldo', { movimientoId }, (tx) =>
    ordenServicioId
      ? payBackRepair(tx, ordenServicioId, { ...payBack, tiendaId })
      : payBackSale(tx, movimientoId, { ...payBack, tiendaId }),
  )
}

/** Deletes an instalment. Its money leaves the till of the store that took it. */
export async function removeAbono({ id, movimientoId, tiendaId }: Abono): Promise<void> {
  await requirePermission('ventas_editar')
  if (tiendaId) await requireStore(tiendaId)
  await writeMoney('eliminarAbono', { movimientoId }, (tx) => deleteAbono(tx, id))
}

/**
 * Marks the sale of a cancelled repair as cancelled, which older versions didn't do. Called when its plan is opened.
 */
export const cancelWithOrden = (movimientoId: string) =>
  write('cancelarPlan', (tx) =>
    tx
      .update(movimientos)
      .set({
        estadoCompra: WorkshopSaleState.cancelada,
        fechaEdicion: cloudNow(),
      })
      .where(
        and(eq(movimientos.id, movimientoId), ne(movimientos.estadoCompra, WorkshopSaleState.cancelada)),
      ),
  )
