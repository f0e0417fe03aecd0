import type { Reader } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { isPaidFromCaja, type Movimiento, PurchaseState } from '../../database/tables'
import { readShift } from '../../ledger/shifts/shifts'
import { Problem } from '../../lib/problems'

/** State and payment of a purchase after an edit. */
type Next = Pick<Movimiento, 'estadoCompra' | 'metodoPago'>

/** Whether a purchase is dated in a shift that is over, or before the till was first opened. */
const isOfEarlierShift = async (reader: Reader, { tiendaId, fecha }: Movimiento) =>
  fecha <= (await readShift(reader, tiendaId, cloudNow())).start

/** Whether an edit says that ordered goods have arrived. */
export const arrives = (before: Movimiento, after: Next) =>
  before.estadoCompra !== PurchaseState.completado && after.estadoCompra === PurchaseState.completado

/**
 * Whether a purchase gets the date of its save: when a quotation becomes one, and when ordered goods arrive. What the till
 * has paid stays in its shift, which may be over: a storeroom without network hasn't heard of the cut.
 */
export function isDatedAnew(before: Movimiento, after: Next): boolean {
  if (before.estadoCompra === PurchaseState.cotizacion) return after.estadoCompra !== PurchaseState.cotizacion
  const isPaid = isPaidFromCaja(before) && isPaidFromCaja(after)
  return arrives(before, after) && !isPaid
}

/** Refuses to let the till pay a purchase of an earlier shift: its money was counted then. */
export async function requireOpenTill(reader: Reader, before: Movimiento, after: Movimiento) {
  const isQuote = [before, after].some(({ estadoCompra }) => estadoCompra === PurchaseState.cotizacion)
  if (isQuote || isPaidFromCaja(before) || !isPaidFromCaja(after)) return
  if (await isOfEarlierShift(reader, after)) {
    throw new Problem(
      'Esta compra es de un turno anterior. Si hoy sale dinero de la caja para pagarla, regístralo en «Caja», «Retirar Dinero»: la mercancía no es un gasto.',
    )
  }
}
