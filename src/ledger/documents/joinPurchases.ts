import { and, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import {
  DocumentType,
  isPaidByTill,
  type Movimiento,
  movimientos,
  type PurchasePayment,
  PurchaseState,
} from '../../database/tables'
import { readChangedTwice, type Versions } from './changedTwice'
import { updateDocument } from './updateDocument'

/**
 * Joins what two phones say of a purchase: goods that have arrived for one of them are in stock, and what one has paid from the
 * till, or put back, is paid or not. The other one has only planned with the order, or the quotation, that it knew.
 */
export async function joinPurchases(tx: Tx): Promise<void> {
  const isPurchase = and(eq(movimientos.tipoMovimiento, DocumentType.compra), alive(movimientos))
  for (const { documento, versions } of await readChangedTwice(tx, isPurchase)) {
    await updateDocument(tx, documento.id, { ...joinPurchase(documento, versions), audit: null })
  }
}

const hasArrived = ({ estadoCompra }: Movimiento) => estadoCompra === PurchaseState.completado

function joinPurchase(compra: Movimiento, { before, here, there }: Versions) {
  /** What holds since one of the phones has changed it. */
  const since = (holds: (version: Movimiento) => boolean) =>
    holds(here) === holds(before) ? holds(there) : holds(here)
  const isPaid = since(isPaidByTill)
  const isOrdered = isPaid && compra.estadoCompra === PurchaseState.cotizacion
  const estadoCompra = since(hasArrived)
    ? PurchaseState.completado
    : isOrdered
      ? PurchaseState.pendiente
      : compra.estadoCompra
  const method: PurchasePayment = isPaid ? 'caja' : 'externo'
  const metodoPago = isPaidByTill({ ...compra, estadoCompra }) === isPaid ? compra.metodoPago : method
  const arrivals = [here, there].filter((version) => hasArrived(version) && !hasArrived(before))
  const isDatedAnew = arrivals.length === 1 && arrivals[0]!.fecha !== before.fecha
  return { estadoCompra, metodoPago, fecha: isDatedAnew ? arrivals[0]!.fecha : compra.fecha }
}
