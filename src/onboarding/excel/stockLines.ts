import { type Producto, UNLIMITED_STOCK } from '../../database/tables'
import type { DuplicateMatch } from './duplicates'
import { type ImportRow, positive } from './file/importRows'

/** What happens to the stock of products that the shop already had. */
export type StockAction = 'sum' | 'replace' | 'ignore'

/** A line of the stock check that an import ends with. */
export interface StockLine {
  productoId: string
  cantidad: number
  precioUnitario: number
  /** When the pieces were counted. Those of a new product were when it was made: see `joinFirstCounts`. */
  movidoEn?: number
}

/** The quantity that a file has for a product, on all its shelves; nothing when it has none. */
export const quantityOf = ({ cantidades }: ImportRow): number | undefined =>
  cantidades.length > 0 ? cantidades.reduce((total, cantidad) => total + cantidad) : undefined

/** Whether the file has pieces for a product that are counted. */
export const hasPieces = ({ row, hasOwnStock, currentStock }: DuplicateMatch) =>
  hasOwnStock && currentStock < UNLIMITED_STOCK && (quantityOf(row) ?? 0) > 0

/**
 * What the file says about the stock of a known product: its line of the check, or why it has none. Without a quantity
 * in the file there is neither, and the stock stays as it is.
 */
export function countKnownProduct(
  { row, hasOwnStock }: Pick<DuplicateMatch, 'row' | 'hasOwnStock'>,
  product: Pick<Producto, 'id' | 'nombre' | 'precioCompraPromedio'>,
  action: StockAction,
  currentStock: number,
): { line?: StockLine; warning?: string } {
  const quantity = quantityOf(row)
  if (action === 'ignore' || quantity === undefined) return {}
  const refuse = (reason: string) => ({
    warning: `Fila ${row.fila}: El stock de "${product.nombre}" ${reason} y no se modificó`,
  })
  if (!hasOwnStock) return refuse('es el de sus variantes o componentes')
  if (currentStock >= UNLIMITED_STOCK) return refuse('es ilimitado')
  if (action === 'replace' && quantity < 0) return refuse('no puede ser menor que 0')
  return {
    line: {
      productoId: product.id,
      cantidad: action === 'sum' ? currentStock + quantity : quantity,
      precioUnitario: positive(row.precioCompra) ?? product.precioCompraPromedio ?? 0,
    },
  }
}
