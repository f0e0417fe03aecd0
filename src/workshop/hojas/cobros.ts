import { cloudNow } from '../../database/cloudTime'
import type { OrdenServicio } from '../../database/tables'
import { TallerAuditAction } from '../../ledger/audit/movementAudit'
import { saveOrden } from '../../ledger/repairs/repairBalance'
import { cancelRepair, deliverRepair, payRepair, refundOrigin } from '../../ledger/repairs/repairEvents'
import { readOrden } from '../../ledger/repairs/repairSale'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { plainMoney, roundMoney, sumMoney } from '../../lib/money'
import { workplace } from '../../session/business/workplace'
import { changeOfEstado, enterOrden } from '../ordenTrail'

// The money of an order: each of these is one write, with its entry in the trail.

export const registrarAbono = (ordenId: string, monto: number, metodoPago: string) =>
  writeMoney('registrarAbonoTaller', { ordenServicioId: ordenId }, (tx) =>
    payRepair(tx, ordenId, { monto, metodoPago }),
  )

/** Hands the device back, and takes what is still owed for it. */
export const confirmarEntrega = (ordenId: string, metodoPago: string) =>
  writeMoney('confirmarEntregaTaller', { ordenServicioId: ordenId }, async (tx) => {
    const before = await readOrden(tx, ordenId)
    const { orden, venta, settled } = await deliverRepair(tx, ordenId, metodoPago)
    const settlement = settled > 0 ? `. Saldo liquidado: ${plainMoney(settled)}` : ''
    await enterOrden(tx, { orden, venta }, TallerAuditAction.ENTREGA_LIQUIDACION, {
      resumen: `Equipo entregado y liquidado al cliente (${metodoPago})${settlement}`,
      totalAnterior: sumMoney([orden.abono, -settled]),
      totalNuevo: orden.abono,
      diferenciaTotal: settled,
      cambios: [
        changeOfEstado(before, orden),
        {
          campo: 'saldo_pendiente',
          etiqueta: 'Saldo pendiente',
          valorAnterior: plainMoney(settled),
          valorNuevo: plainMoney(0),
        },
      ],
    })
  })

export interface Cancelacion {
  motivo: string
  /** What the customer gets back. */
  reembolso: number
  metodoReembolso: string
  /** Out of the till of the store where the user works; else the money comes from elsewhere. */
  descontarDeCaja: boolean
}

/** What the notes and the trail call it: a delivered device comes back, any other is given up. */
const wordsOf = ({ estado }: OrdenServicio) =>
  estado === 'entregado'
    ? {
        tag: 'DEVOLUCIÓN',
        usual: 'Devolución de equipo',
        paid: 'Total cobrado',
        summary: 'Devolución de orden.',
      }
    : {
        tag: 'CANCELACIÓN',
        usual: 'No reparable / Cancelado por el cliente',
        paid: 'Anticipo previo',
        summary: 'Orden cancelada.',
      }

/** Cancels an order, or takes a delivered device back. */
export const confirmarCancelacion = (ordenId: string, cancelacion: Cancelacion) =>
  writeMoney('confirmarCancelacionTaller', { ordenServicioId: ordenId }, async (tx) => {
    const { metodoReembolso, descontarDeCaja } = cancelacion
    const monto = roundMoney(cancelacion.reembolso)
    const before = await readOrden(tx, ordenId)
    const words = wordsOf(before)
    const motivo = cancelacion.motivo.trim() || words.usual
    const tiendaId = descontarDeCaja ? workplace().tiendaId : undefined
    const { orden: cancelled, venta, retained } = await cancelRepair(tx, ordenId, { monto, tiendaId })
    const { abono } = cancelled

    const facts = [
      `[${words.tag}] Fecha: ${new Date(cloudNow()).toLocaleString('es-ES')}`,
      `Motivo: ${motivo}`,
      ...(abono > 0
        ? [
            `${words.paid}: ${plainMoney(abono)}`,
            `Reembolsado: ${plainMoney(monto)} (${metodoReembolso} - ${refundOrigin(descontarDeCaja)})`,
            `Retenido: ${plainMoney(retained)}`,
          ]
        : []),
    ]
    const notes = [before.notasTecnicas, facts.join(' | ')]
    const orden = await saveOrden(tx, cancelled, { notasTecnicas: notes.filter(Boolean).join('\n\n') })
    const refund = monto > 0 ? ` (Reembolso: ${plainMoney(monto)} por ${metodoReembolso})` : ''
    await enterOrden(tx, { orden, venta }, TallerAuditAction.CANCELACION, {
      resumen: `${words.summary} Motivo: ${motivo}${refund}`,
      totalAnterior: abono,
      totalNuevo: monto,
      diferenciaTotal: monto && -monto,
      cambios: [changeOfEstado(before, orden)],
    })
  })
