import type { MovimientoProducto } from '../../database/tables'
import { deriveId } from '../../lib/ids'
import { roundMoney } from '../../lib/money'
import { roundQuantity } from '../../lib/quantities'

/**
 * Some pieces of a line apart from the rest, as a line with the id `ownId`. The components of a kit, `parts`, are split
 * like it. `piecesOf` tells how many pieces of a row are set apart. Both results have the rows in the given order.
 */
export function splitLine(
  line: MovimientoProducto,
  parts: readonly MovimientoProducto[],
  ownId: string,
  piecesOf: (row: MovimientoProducto) => number,
): Record<'apart' | 'rest', MovimientoProducto[]> {
  const split = [line, ...parts].map((row) => splitRow(row, piecesOf(row)))
  return {
    apart: split.map(({ apart }, index) =>
      index === 0 ? { ...apart, id: ownId } : { ...apart, id: deriveId(ownId, apart.id), parentId: ownId },
    ),
    rest: split.map(({ rest }) => rest),
  }
}

/** Both parts have their share of what promotions took off the row. */
function splitRow(row: MovimientoProducto, pieces: number) {
  const { descuentoPromociones: taken } = row
  const share = taken && roundMoney((taken * pieces) / row.cantidad)
  return {
    apart: { ...row, cantidad: roundQuantity(pieces), descuentoPromociones: share },
    rest: {
      ...row,
      cantidad: roundQuantity(row.cantidad - pieces),
      descuentoPromociones: taken && roundMoney(taken - share!),
    },
  }
}
