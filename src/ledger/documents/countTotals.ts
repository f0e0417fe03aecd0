import type { Reader } from '../../database'
import { calculateStocksBefore } from '../../database/stock'
import { type Movimiento, UNLIMITED_STOCK } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { roundQuantity, sumQuantities } from '../../lib/quantities'

interface CountedLine {
  cantidad: number
  precioUnitario: number
  /** What should have been there. */
  before: number
}

/** How many are there too many, or missing. Of what is unlimited nothing can be missing. */
export const countedDifference = ({ cantidad, before }: Omit<CountedLine, 'precioUnitario'>) =>
  before >= UNLIMITED_STOCK ? 0 : roundQuantity(cantidad - before)

/** The totals of a stock check tell what it found more or less than should have been there. */
export const countTotals = (lines: readonly CountedLine[]) => ({
  unidadesTotales: sumQuantities(lines.map(countedDifference)),
  costoTotal: sumMoney(lines.map((line) => countedDifference(line) * line.precioUnitario)),
})

/** The lines of a stored check with what should have been there. */
export async function withStockBefore<Line extends { productoId?: string | null }>(
  reader: Reader,
  check: Movimiento,
  lines: readonly Line[],
): Promise<(Line & { before: number })[]> {
  const stock = await calculateStocksBefore(
    lines.flatMap(({ productoId }) => productoId || []),
    check,
    reader,
  )
  return lines.map((line) => ({ ...line, before: stock.get(line.productoId ?? '') ?? 0 }))
}
