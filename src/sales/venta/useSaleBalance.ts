import { useLive } from '../../database'
import { isPaymentPlan } from '../../database/tables'
import { balanceOfEdit } from '../../ledger/plans/paymentPlan'
import { queryPlan } from '../../ledger/plans/planQueries'
import { queryRefunded } from '../../ledger/returns/returnQueries'
import { isPaidNow } from './sale'
import type { StoredSale } from './storedSale'
import type { VentasLogic } from './useVentasLogic'

/**
 * What a stored sale has already brought in, what was paid back for returned goods, and what is still due for it as it is
 * edited. A new sale is due as a whole.
 */
export function useSaleBalance(
  stored: StoredSale | undefined,
  sale: Pick<VentasLogic, 'metodoPago' | 'total'>,
): { paid: number; refunded: number; due: number } {
  const movimiento = stored?.loaded.movimiento
  // Instalments may be added while the sale is edited.
  const isPlan = !!movimiento && isPaymentPlan(movimiento)
  const { data: [plan] = [] } = useLive(isPlan ? queryPlan(movimiento.id) : undefined)
  const refunds = useLive(movimiento && queryRefunded(movimiento.id))
  const paidAtOnce = movimiento && {
    ...movimiento,
    total: movimiento.costoTotal,
    paid: 0,
    returned: 0,
    deducted: 0,
    isCancelled: false,
  }
  const before = isPlan ? plan : paidAtOnce
  const { total } = sale
  const balance = before && balanceOfEdit(before, { total, isPlan: !isPaidNow(sale) })
  return { refunded: refunds.data?.[0]?.[0] ?? 0, ...(balance ?? { paid: 0, due: total }) }
}
