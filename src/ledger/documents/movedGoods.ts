import type { StoredDocument } from './readDocument'
import { isSameRows } from './saveRows'

/** What a document moves: enough of it to tell that. */
export type Moving = Pick<StoredDocument, 'movimiento' | 'lines'>

/** The goods of a document that was just saved or deleted. */
export interface MovedGoods {
  /** The document as it was and as it is. A new one only is, a deleted one only was. */
  versions: Moving[]
  /** The products among them. */
  ids: string[]
  /** When the first of them moved. */
  since: number
  /** Whether they move for the first time, and now: nobody has bought or counted any of them since. */
  isLatest: boolean
}

/**
 * The goods that a change of a document moves, or moves otherwise; nothing where all stay as they were. `before` is
 * missing for a new document, `after` for a deleted one.
 */
export function movedGoods(before: Moving | undefined, after: Moving | undefined): MovedGoods | undefined {
  if (before && after && isSameGoods(before, after)) return undefined
  const versions = [before, after].flatMap((version) => version ?? [])
  const goods = versions.flatMap(({ movimiento, lines }) =>
    // A part of a repair without `movidoEn` moved later than `fecha`, the day of its sale: beginning earlier does no
    // harm.
    lines.flatMap(({ productoId, movidoEn }) =>
      productoId ? { productoId, moment: movidoEn || movimiento.fecha } : [],
    ),
  )
  if (!goods.length) return undefined
  const since = Math.min(...goods.map(({ moment }) => moment))
  return {
    versions,
    ids: [...new Set(goods.map(({ productoId }) => productoId))],
    since,
    isLatest: !before && since >= after!.movimiento.createdAt,
  }
}

/** Whether an edit moves the same goods at the same time as before. */
const isSameGoods = (before: Moving, after: Moving) =>
  isSameRows(before.lines, after.lines) &&
  // `clienteId` of a transfer is the store that gets the goods.
  (['fecha', 'estadoCompra', 'proveedorId', 'clienteId'] as const).every(
    (column) => before.movimiento[column] === after.movimiento[column],
  )
