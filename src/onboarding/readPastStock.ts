import type { Tx } from '../database'
import { stockOfLines } from '../database/stock/stockRule'

/** The stock of some products in a store at a moment. A product with variants has only what was booked on itself. */
export async function readPastStock(
  tx: Tx,
  { tiendaId, until }: { tiendaId: string; until: number },
  productoIds: string[],
): Promise<Map<string, number>> {
  if (productoIds.length === 0) return new Map()
  const rows = await tx.values<[productoId: string, tiendaId: string, stock: number]>(
    stockOfLines(productoIds, { tiendaId, until }),
  )
  return new Map(rows.map(([productoId, , stock]) => [productoId, stock]))
}
