import {
  type Movimiento,
  type MovimientoProducto,
  PurchaseState,
  ReturnLineKind,
  TransferSide,
} from '../../database/tables'
import { type Kind, kindOfType } from '../../ledger/documents/documentKinds'

/** What a line did to the shelf. A count neither adds nor takes: it tells what was there. */
export type Direction = 'in' | 'out' | 'count'

type Line = Pick<Movimiento, 'tipoMovimiento' | 'metodoPago' | 'estadoCompra'> &
  Pick<MovimientoProducto, 'nombreManual'> & { isNegative: boolean }

export function directionOf({ tipoMovimiento, metodoPago, nombreManual, isNegative }: Line): Direction {
  switch (kindOfType(tipoMovimiento)) {
    case 'compra':
    case 'entrada':
      return 'in'
    case 'fabricacion':
      return isNegative ? 'out' : 'in'
    case 'transferencia':
      return metodoPago === TransferSide.entrada ? 'in' : 'out'
    case 'devolucion':
      return nombreManual === ReturnLineKind.cambio ? 'out' : 'in'
    case 'comprobacion':
    case 'ajuste':
      return 'count'
    default:
      // Parts of a repair that went back on the shelf.
      return isNegative ? 'in' : 'out'
  }
}

const ADDED: Kind[] = ['venta', 'salida', 'compra', 'entrada', 'fabricacion', 'transferencia']

/** Which of the two totals a line adds to. Returns add to neither, nor does a purchase that hasn't arrived. */
export function totalOf(line: Line): 'in' | 'out' | undefined {
  const kind = kindOfType(line.tipoMovimiento)
  if (kind === 'compra' && line.estadoCompra !== PurchaseState.completado) return undefined
  const direction = directionOf(line)
  return ADDED.includes(kind) && direction !== 'count' ? direction : undefined
}
