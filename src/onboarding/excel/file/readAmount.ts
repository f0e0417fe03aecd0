import { parseAmount } from '../../../lib/amounts'
import type { Cell } from './spreadsheet'

/** What people write behind an amount: "1,250.00 MXN", "24 pzas". */
const UNIT = /(mxn|mx|m\.?n|pesos?|c\/u|pzas?|pz|piezas?|unidades|uds?|kgs?|kilos?|lts?|litros?)\.?/g

/** The number of a cell; null for an empty one, or the "$ -" that Excel shows for 0; undefined for a text without a number. */
export function readAmount(cell: Cell | undefined): number | null | undefined {
  if (typeof cell === 'number') return cell
  const text = String(cell ?? '')
  return /^[$\s-]*$/.test(text) ? null : parseAmount(text.toLowerCase().replace(UNIT, ''))
}
