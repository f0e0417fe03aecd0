import { DocumentType, type Movimiento, type MovimientoDescuento } from '../../database/tables'
import { roundMoney, sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import type { DocumentLine } from './documentLines'

/** A discount as people give it: so many pesos, or percent of what the goods cost. */
export interface Discount extends Pick<MovimientoDescuento, 'titulo' | 'tipo' | 'valor'> {
  /** The stored discount that it is. */
  existingDiscountId?: string
}

interface Contents<Given extends Discount> {
  tipoMovimiento: DocumentType
  lines: readonly Pick<DocumentLine, 'cantidad' | 'precioUnitario' | 'parentId'>[]
  discounts?: readonly Given[]
}

/** Average costs stay exact, and so does what was really paid for goods that come back. Prices are whole cents. */
const ROUNDED: DocumentType[] = [DocumentType.venta, DocumentType.compra, DocumentType.transferencia]
export const storedPrice = (tipoMovimiento: DocumentType, precio: number) =>
  ROUNDED.includes(tipoMovimiento) ? roundMoney(precio) : precio

/** What the goods of a document cost, what is taken off, and what remains: on the screen and in the record alike. */
export function documentTotals<Given extends Discount>({
  tipoMovimiento,
  lines,
  discounts = [],
}: Contents<Given>) {
  // A kit counts, its components don't; what a manufacturing batch uses up is no result of it.
  const isBatch = tipoMovimiento === DocumentType.fabricacion
  const counted = lines.filter(({ parentId, cantidad }) => !parentId && (cantidad > 0 || !isBatch))
  const subtotal = sumMoney(
    counted.map(({ cantidad, precioUnitario }) => cantidad * storedPrice(tipoMovimiento, precioUnitario)),
  )
  const taken = discounts.map((discount) => ({
    ...discount,
    montoDescuento: roundMoney(
      discount.tipo === 'percent' ? (subtotal * discount.valor) / 100 : discount.valor,
    ),
  }))
  const descuento = sumMoney(taken.map(({ montoDescuento }) => montoDescuento))
  return {
    subtotal,
    discounts: taken,
    costoTotal: Math.max(0, roundMoney(subtotal - descuento)),
    unidadesTotales: sumQuantities(counted.map(({ cantidad }) => cantidad)),
  }
}

/**
 * Whether the totals of a document are those of its lines. A stock check, a return and an adjustment tell a difference,
 * and a repair has its own price, so whoever saves them gives the totals.
 */
export const hasOwnTotals = ({
  tipoMovimiento,
  ordenServicioId,
}: Pick<Movimiento, 'tipoMovimiento' | 'ordenServicioId'>) =>
  !!ordenServicioId || !(ROUNDED.includes(tipoMovimiento) || tipoMovimiento === DocumentType.fabricacion)
