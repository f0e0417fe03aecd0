import { newRecord } from '../../database/records/newRecord'
import type { Movimiento, MovimientoProducto } from '../../database/tables'
import { storedPrice } from './documentTotals'

/** A line as whoever saves a document gives it. */
export interface DocumentLine {
  /** The id of the stored line that it edits, or one that was derived from another record. Other new lines have none. */
  id?: string
  /** Missing on a free-text line. */
  productoId?: string | null
  /** The text of a free-text line; on a return what happens to the goods. */
  nombreManual?: string | null
  cantidad: number
  precioUnitario: number
  /** On a return the sale line that comes back. */
  parentId?: string | null
  /** When its goods moved, or were counted, where that isn't the date of the document. */
  movidoEn?: number | null
  /** On a stock check that somebody makes: the stock just before it was counted. */
  esperado?: number | null
  /** On a kit the variants that were chosen, by the product that they are variants of. */
  selectedVariants?: Record<string, string>
  /** On a sale the pesos that promotions take off this line. */
  descuentoPromociones?: number | null
}

/** Milliseconds from one new line of a document to the next. The cloud keeps no less than a microsecond. */
const STEP = 0.002

/** The records of new lines. Their times keep them in order on other devices too. */
export const toRows = (
  { id, tipoMovimiento, userId }: Pick<Movimiento, 'id' | 'tipoMovimiento' | 'userId'>,
  lines: readonly DocumentLine[],
  now: number,
): MovimientoProducto[] =>
  lines.map((line, index) => {
    const record = newRecord(userId, now + index * STEP)
    return {
      ...record,
      id: line.id ?? record.id,
      movimientoId: id,
      productoId: line.productoId ?? null,
      nombreManual: line.nombreManual ?? null,
      cantidad: line.cantidad,
      precioUnitario: storedPrice(tipoMovimiento, line.precioUnitario),
      parentId: line.parentId ?? null,
      descuentoPromociones: line.descuentoPromociones ?? null,
      movidoEn: line.movidoEn ?? null,
      esperado: line.esperado ?? null,
    }
  })
