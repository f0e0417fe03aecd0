import type { Reader } from '../../database'
import { calculateStocksBefore } from '../../database/stock/stock'
import { type Movimiento, UNLIMITED_STOCK } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { roundQuantity, sumQuantities } from '../../lib/quantities'

interface CountedLine {
  cantidad: number
  precioUnitario: number
  /** The stock that was expected just before it was counted. */
  before: number
}

/** By how much a counted quantity differs from the expected stock: below 0 pieces are missing. 0 for unlimited stock. */
export const countedDifference = ({ cantidad, before }: Omit<CountedLine, 'precioUnitario'>) =>
  before >= UNLIMITED_STOCK ? 0 : roundQuantity(cantidad - before)

/** The totals of a stock check: by how many units, and by how much money, what was counted differs from what was expected. */
export const countTotals = (lines: readonly CountedLine[]) => ({
  unidadesTotales: sumQuantities(lines.map(countedDifference)),
  costoTotal: sumMoney(lines.map((line) => countedDifference(line) * line.precioUnitario)),
})

interface StoredCount {
  productoId?: string | null
  cantidad: number
  movidoEn?: number | null
}

/**
 * The lines of a stock check, each with the stock that was expected just before it was counted. A line that nobody counted
 * (`movidoEn` 0) differs in nothing.
 */
export async function withStockBefore<Line extends StoredCount>(
  reader: Reader,
  check: Pick<Movimiento, 'id' | 'tiendaId' | 'fecha'>,
  lines: readonly Line[],
): Promise<(Line & { before: number })[]> {
  const moments = new Map(
    lines.flatMap(({ productoId, movidoEn }) =>
      productoId && movidoEn !== 0 ? [[productoId, movidoEn ?? check.fecha]] : [],
    ),
  )
  const stock = await calculateStocksBefore(moments, check, reader)
  return lines.map((line) => ({
    ...line,
    before: line.movidoEn === 0 ? line.cantidad : (stock.get(line.productoId ?? '') ?? 0),
  }))
}
