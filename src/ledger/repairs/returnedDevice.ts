import { isGarantiaVigente, type OrdenServicio } from '../../database/tables'
import { sumMoney } from '../../lib/money'

// A customer brings back a device that was repaired for 800.00. While its warranty lasts, that repair goes on. Afterwards
// another one begins in the same order, and the 800.00 have nothing to do with it.

/**
 * The changes of a delivered order whose device comes back now. A warranty that has run out doesn't begin again with the next
 * delivery. `refunded` is what its customer has got back for returned parts.
 */
export const comeBack = (delivered: OrdenServicio, refunded: number, now: number): Partial<OrdenServicio> =>
  isGarantiaVigente(delivered, now)
    ? { reingresoSinGarantia: false }
    : {
        reingresoSinGarantia: true,
        pagadoAntes: delivered.abono,
        reembolsadoAntes: refunded,
        diasGarantia: 0,
      }

/** Whether a device in the workshop came back under its warranty. */
export const isBackInGarantia = ({
  fechaEntrega,
  reingresoSinGarantia,
}: Pick<OrdenServicio, 'fechaEntrega' | 'reingresoSinGarantia'>): boolean =>
  !!fechaEntrega && !reingresoSinGarantia

/** What was paid for the last repair of an order, without those before it. */
export const paidForLastRepair = ({
  abono,
  pagadoAntes,
}: Pick<OrdenServicio, 'abono' | 'pagadoAntes'>): number =>
  Math.max(0, sumMoney([abono, -(pagadoAntes ?? 0)]))

/** The money for the last repair that its customer hasn't got back yet. `refunded` is what he got for returned parts of all repairs. */
export const leftOfLastRepair = (
  orden: Pick<OrdenServicio, 'abono' | 'pagadoAntes' | 'reembolsadoAntes'>,
  refunded: number,
): number => Math.max(0, sumMoney([paidForLastRepair(orden), orden.reembolsadoAntes ?? 0, -refunded]))
