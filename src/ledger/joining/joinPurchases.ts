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
import { updateDocument } from '../documents/updateDocument'
import { readChangedTwice, type Versions } from './changedTwice'

// Ten mugs are ordered, for 100.00 from the till. They arrive, and Beto puts them on the shelf. Ana, who hasn't heard
// of that, makes the order a quotation again, and puts the 100.00 back into the till. Both are true: the mugs are
// there, and the till hasn't paid.

/**
 * Joins what two phones say of a purchase. What one of them has done with goods or money counts; the other one has only
 * left it as it knew it.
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
