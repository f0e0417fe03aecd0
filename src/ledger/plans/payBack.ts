import type { Tx } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import type { Movimiento, OrdenServicio } from '../../database/tables'
import { plainMoney, roundMoney, sumMoney, toCents } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { TallerAuditAction } from '../audit/movementAudit'
import { repairBalance, sumOfAbonos } from '../repairs/repairBalance'
import {
  addAbonoOnce,
  addPaidAtOnce,
  openRepairSale,
  payBackId,
  readActiveOrden,
} from '../repairs/repairSale'
import { recordPayment } from './abonos'
import { balanceOf, type PlanRecords } from './paymentPlan'
import { queryPlan } from './planQueries'

// What a customer has paid too much: the price of a repair fell, or a sale was corrected. Paid back, it is an
// instalment below 0 of that moment.

/** What a customer has paid too much on a sale. `orden` is its repair, which owes nothing while no price was agreed. */
export const inFavourOn = (plan: PlanRecords, orden?: OrdenServicio | null): number =>
  orden ? repairBalance(orden, plan.paid || null).inFavour : Math.max(0, -balanceOf(plan).owed)

export interface PayBack {
  /** What the user was shown, and has handed over. */
  monto: number
  metodoPago: string
  /** The store whose till pays it. Missing: the store where the user works now. */
  tiendaId?: string
}

/** Pays back what a customer has paid too much on a sale. */
export async function payBackSale(tx: Tx, movimientoId: string, payBack: PayBack): Promise<void> {
  const [venta] = await queryPlan(movimientoId, tx)
  if (!venta) throw new Problem('La venta se eliminó en otro dispositivo.')
  await addPayBack(tx, venta, { paid: venta.paid, inFavour: inFavourOn(venta) }, payBack)
}

/** Pays back what a customer has paid too much for a repair. */
export async function payBackRepair(tx: Tx, ordenId: string, payBack: PayBack): Promise<void> {
  const { orden, venta } = await openRepairSale(tx, await readActiveOrden(tx, ordenId))
  const { paid, inFavour } = repairBalance(orden)
  if ((await sumOfAbonos(tx, venta.id)) === null) {
    // An older sale that was paid at once would count by what is paid back alone.
    await addPaidAtOnce(tx, venta, paid)
  }
  await addPayBack(tx, venta, { paid, inFavour }, payBack)
}

async function addPayBack(
  tx: Tx,
  venta: Movimiento,
  { paid, inFavour }: { paid: number; inFavour: number },
  { monto, metodoPago, tiendaId }: PayBack,
) {
  if (toCents(monto) !== toCents(inFavour) || monto <= 0) {
    throw new Problem(
      inFavour > 0
        ? `El saldo a favor del cliente cambió: ahora es de ${plainMoney(inFavour)}.`
        : 'Este dinero ya se devolvió.',
    )
  }
  await addAbonoOnce(tx, venta, {
    id: await payBackId(tx, venta, paid),
    monto: -roundMoney(monto),
    metodoPago,
    fecha: cloudNow(),
    tiendaId,
  })
  await recordPayment(tx, venta, TallerAuditAction.EDICION, {
    resumen: `Devuelto al cliente: ${plainMoney(monto)} (${metodoPago})`,
    totalAnterior: roundMoney(paid),
    totalNuevo: sumMoney([paid, -monto]),
    diferenciaTotal: -roundMoney(monto),
  })
}
