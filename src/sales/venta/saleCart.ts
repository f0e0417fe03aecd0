import type { Producto, Servicio } from '../../database/tables'

/** One line of a sale as the counter has it. */
export interface SaleCartItem {
  /** Its key in the cart: the same product may stand there twice, at two prices. */
  productId: string
  /** Nothing on a free-text line, and where the record is gone. */
  product?: Producto | Servicio
  isManualEntry: boolean
  /** The text of a free-text line. */
  nombreManual: string
  quantity: number
  price: number
  /** On a kit the variants that were chosen, by the product that they are variants of. */
  selectedVariants?: Record<string, string>
  /** The stored line that it is. */
  existingMpId?: string
}
