import type { MovimientoProducto } from '../../database/tables'
import { roundMoney } from '../../lib/money'
import { roundQuantity } from '../../lib/quantities'

/** Some pieces of a line apart from the rest, each with their share of what promotions took off it. */
export function splitLine(line: MovimientoProducto, pieces: number) {
  const { descuentoPromociones: taken } = line
  const share = taken && roundMoney((taken * pieces) / line.cantidad)
  return {
    apart: { ...line, cantidad: roundQuantity(pieces), descuentoPromociones: share },
    rest: {
      ...line,
      cantidad: roundQuantity(line.cantidad - pieces),
      descuentoPromociones: taken && roundMoney(taken - share!),
    },
  }
}
