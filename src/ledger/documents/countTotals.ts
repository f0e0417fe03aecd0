import type { Reader } from '../../database'
import { calculateStocksBefore } from '../../database/stock/stock'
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

interface StoredCount {
  productoId?: string | null
  cantidad: number
  movidoEn?: number | null
}

/** The lines of a check with what should have been there when each was counted. Where nobody counted, nothing differs. */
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
