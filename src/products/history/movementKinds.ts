import {
  type Movimiento,
  type MovimientoProducto,
  PurchaseState,
  ReturnLineKind,
  TransferSide,
} from '../../database/tables'
import type { ColorName, IconName } from '../../ui'

/** What a line did to the shelf. A count neither adds nor takes: it tells what was there. */
export type Direction = 'in' | 'out' | 'count'

type Line = Pick<Movimiento, 'tipoMovimiento' | 'metodoPago' | 'estadoCompra'> &
  Pick<MovimientoProducto, 'nombreManual'> & { isNegative: boolean }

/** Older versions wrote other types than `DocumentType` has: "Taller", "devolucion", "Entrada de stock". */
export function directionOf(line: Line): Direction {
  const { tipoMovimiento: type, metodoPago, nombreManual, isNegative } = line
  if (/compra|entrada/i.test(type)) return 'in'
  if (/fabricaci[oó]n/i.test(type)) return isNegative ? 'out' : 'in'
  if (/transferencia/i.test(type)) return metodoPago === TransferSide.entrada ? 'in' : 'out'
  if (/devoluci[oó]n/i.test(type)) return nombreManual === ReturnLineKind.cambio ? 'out' : 'in'
  if (/comprobaci[oó]n|ajuste/i.test(type)) return 'count'
  return 'out'
}

/** Which of the two totals a line adds to. Returns add to neither, nor does a purchase that hasn't arrived. */
export function totalOf(line: Line): 'in' | 'out' | undefined {
  const { tipoMovimiento: type, estadoCompra } = line
  if (/^compra$/i.test(type) && estadoCompra !== PurchaseState.completado) return undefined
  if (!/compra|entrada|fabricaci[oó]n|transferencia|venta|salida/i.test(type)) return undefined
  const direction = directionOf(line)
  return direction === 'count' ? undefined : direction
}

const LOOKS: [type: RegExp, icon: IconName, color: ColorName][] = [
  [/venta/i, 'cart-arrow-up', 'success'],
  [/compra/i, 'cart-arrow-down', 'blueVibrant'],
  [/transferencia/i, 'swap-horizontal', 'purpleVibrant'],
  [/ajuste|comprobaci[oó]n/i, 'clipboard-check-outline', 'secondary'],
  [/devoluci[oó]n/i, 'keyboard-return', 'orangeWarning'],
  [/taller/i, 'wrench', 'orangeWarning'],
  [/^/, 'format-list-bulleted', 'primary'],
]

export function lookOf(type: string): { icon: IconName; color: ColorName } {
  const [, icon, color] = LOOKS.find(([pattern]) => pattern.test(type))!
  return { icon, color }
}
