import { cloudNow } from '../../database/cloud/cloudTime'
import { TallerAuditAction } from '../../ledger/audit/movementAudit'
import { type PayBack, payBackRepair } from '../../ledger/plans/payBack'
import { wordsOf, writeNota } from '../../ledger/repairs/cancellationNote'
import { saveOrden } from '../../ledger/repairs/repairBalance'
import { cancelRepair, deliverRepair, payRepair, refundOrigin } from '../../ledger/repairs/repairEvents'
import { readOrden } from '../../ledger/repairs/repairSale'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { plainMoney, roundMoney, sumMoney } from '../../lib/money'
import { workplaceIn } from '../../session/business/workplace'
import { changeOfEstado, describeChanges, recordOrdenAudit } from '../ordenTrail'
import { putBack } from './refacciones'

// Payment, delivery and cancellation of an order. Each is one write together with its entry in the audit trail. The
// money goes through the till of the store where the sheet was opened.

const tillOf = async (openedInTiendaId: string | undefined) =>
  openedInTiendaId && (await workplaceIn(openedInTiendaId)).tiendaId

export async function registrarAbono(
  ordenId: string,
  monto: number,
  metodoPago: string,
  openedInTiendaId?: string,
) {
  const tiendaId = await tillOf(openedInTiendaId)
  return writeMoney('registrarAbonoTaller', { ordenServicioId: ordenId }, (tx) =>
    payRepair(tx, ordenId, { monto, metodoPago, tiendaId }),
  )
}

/** Pays back what the customer has paid too much. */
export async function devolverSaldoDeOrden(
  ordenId: string,
  payBack: Omit<PayBack, 'tiendaId'>,
  openedInTiendaId?: string,
) {
  const { tiendaId } = await workplaceIn(openedInTiendaId)
  await writeMoney('devolverSaldoTaller', { ordenServicioId: ordenId }, (tx) =>
    payBackRepair(tx, ordenId, { ...payBack, tiendaId }),
  )
}

/** Hands the device back, and takes what is still owed for it. The parts of `sinUsar` go back on the shelf. */
export async function confirmarEntrega(
  ordenId: string,
  metodoPago: string,
  openedInTiendaId?: string,
  sinUsar: readonly string[] = [],
) {
  const tiendaId = await tillOf(openedInTiendaId)
  return writeMoney('confirmarEntregaTaller', { ordenServicioId: ordenId }, async (tx) => {
    const before = await readOrden(tx, ordenId)
    for (const productoId of sinUsar) await putBack(tx, before, productoId)
    const { orden, venta, settled } = await deliverRepair(tx, ordenId, metodoPago, tiendaId)
    // Where nothing was left to pay, nobody has chosen a method.
    const settlement = settled > 0 ? ` (${metodoPago}). Saldo liquidado: ${plainMoney(settled)}` : ''
    await recordOrdenAudit(tx, { orden, venta }, TallerAuditAction.ENTREGA_LIQUIDACION, {
      resumen:
        orden.costoReparacion > 0
          ? `Equipo entregado y liquidado al cliente${settlement}`
          : 'Equipo entregado al cliente sin cobrar',
      totalAnterior: sumMoney([orden.abono, -settled]),
      totalNuevo: orden.abono,
      diferenciaTotal: settled,
      cambios: [
        changeOfEstado(before, orden),
        // What was paid may have become the price.
        ...describeChanges(before, orden),
        {
          campo: 'saldo_pendiente',
          etiqueta: 'Saldo pendiente',
          valorAnterior: plainMoney(settled),
          valorNuevo: plainMoney(0),
        },
      ],
    })
  })
}

export interface Cancelacion {
  motivo: string
  /** What the customer gets back. */
  reembolso: number
  metodoReembolso: string
  /** Out of the till of the store where the user works; else the money comes from elsewhere. */
  descontarDeCaja: boolean
  /** The products whose parts weren't used, and go back on the shelf. */
  sinUsar?: readonly string[]
}

/** Cancels an order, or takes a delivered device back. */
export async function confirmarCancelacion(
  ordenId: string,
  cancelacion: Cancelacion,
  openedInTiendaId?: string,
) {
  const till = cancelacion.descontarDeCaja ? (await workplaceIn(openedInTiendaId)).tiendaId : undefined
  return writeMoney('confirmarCancelacionTaller', { ordenServicioId: ordenId }, async (tx) => {
    const { metodoReembolso, descontarDeCaja } = cancelacion
    const monto = roundMoney(cancelacion.reembolso)
    const before = await readOrden(tx, ordenId)
    const words = wordsOf(before)
    const motivo = cancelacion.motivo.trim() || words.usual
    const { orden: cancelled, venta, retained } = await cancelRepair(tx, ordenId, { monto, tiendaId: till })
    const { abono } = cancelled

    const medio = `${metodoReembolso} - ${refundOrigin(descontarDeCaja)}`
    const nota = writeNota(before, {
      now: cloudNow(),
      motivo,
      abono,
      reembolso: monto,
      medio,
      retenido: retained,
    })
    const notes = [before.notasTecnicas, nota]
    const orden = await saveOrden(tx, cancelled, { notasTecnicas: notes.filter(Boolean).join('\n\n') })
    const refund = monto > 0 ? ` (Reembolso: ${plainMoney(monto)} por ${metodoReembolso})` : ''
    await recordOrdenAudit(tx, { orden, venta }, TallerAuditAction.CANCELACION, {
      resumen: `${words.summary} Motivo: ${motivo}${refund}`,
      totalAnterior: abono,
      totalNuevo: sumMoney([abono, -monto]),
      diferenciaTotal: monto && -monto,
      cambios: [changeOfEstado(before, orden)],
    })
    for (const productoId of cancelacion.sinUsar ?? []) await putBack(tx, before, productoId)
  })
}
