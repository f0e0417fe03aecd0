import { inArray, sql } from 'drizzle-orm'
import { db } from '../database'
import { selectIds } from '../database/query/selectIds'
import { productos, servicios } from '../database/tables'
import type { DocumentLine } from '../ledger/documents/documentLines'
import type { LoadedLine } from '../ledger/documents/readDocument'
import type { SaleCartItem } from './saleCart'

/** The cart of a stored document. It needs all lines: saving removes those that are missing. */
export async function readCartItems(lines: readonly LoadedLine[]): Promise<SaleCartItem[]> {
  const ids = sql`(${selectIds(lines.flatMap(({ productoId }) => productoId || []))})`
  // Deleted products, too: the document still shows their names.
  const products = [
    ...(await db.select().from(productos).where(inArray(productos.id, ids))),
    ...(await db.select().from(servicios).where(inArray(servicios.id, ids))),
  ]
  const productOf = new Map(products.map((product) => [product.id, product]))
  const taken = new Set<string>()
  const keyOf = (productoId: string, lineId: string) => {
    const key = taken.has(productoId) ? `${productoId}_${lineId}` : productoId
    taken.add(key)
    return key
  }
  return lines.map((line) => ({
    productId: line.productoId ? keyOf(line.productoId, line.id) : `manual_${line.id}`,
    product: productOf.get(line.productoId ?? ''),
    isManualEntry: !line.productoId,
    nombreManual: line.productoId ? '' : line.nombreManual || 'Concepto Libre',
    quantity: line.cantidad,
    price: line.precioUnitario,
    selectedVariants: line.selectedVariants,
    existingMpId: line.id,
  }))
}

/** The lines of a cart as `createDocument` and `updateDocument` take them. Stored lines keep the columns that a cart doesn't have. */
export function toLines(items: readonly SaleCartItem[], stored: readonly LoadedLine[] = []): DocumentLine[] {
  const storedLines = new Map(stored.map((line) => [line.id, line]))
  return items.map((item) => ({
    ...(storedLines.get(item.existingMpId ?? '') ?? {
      id: item.existingMpId,
      productoId: item.product?.id ?? null,
      nombreManual: item.isManualEntry ? item.nombreManual : null,
    }),
    cantidad: item.quantity,
    precioUnitario: item.price,
    selectedVariants: item.selectedVariants,
  }))
}
