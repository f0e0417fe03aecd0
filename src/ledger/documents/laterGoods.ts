import type { Reader } from '../../database'
import { readCounted } from '../../database/stock/stock'
import { DocumentType, type Movimiento, type MovimientoProducto, PurchaseState } from '../../database/tables'
import { differences } from '../../lib/differences'
import { groupBy } from '../../lib/groupBy'
import { newId } from '../../lib/ids'
import { roundQuantity } from '../../lib/quantities'
import { type DocumentLine, toRows } from './documentLines'
import type { StoredDocument } from './readDocument'
import { splitLine } from './splitLine'

// On Monday Olga bought two roses. On Tuesday Ana counted the roses: 50. On Wednesday she writes a third one on Olga's
// sale. If Olga has had three since Monday, 50 is right: the third had left before the count, like the others. If she
// takes the third one now, 49 are left: then it gets a line of its own, which moves now. Only Ana knows, so the app
// asks her.

/** The line of a good, or of a kit, to which an edit has added something. */
export interface LaterGoods {
  line: MovimientoProducto
  /** How many more; 0 where only a component of the kit has become another one. */
  added: number
}

/** The goods that an edit adds to a document, and that were counted after its date. */
export async function findLaterGoods(
  reader: Reader,
  before: StoredDocument,
  after: StoredDocument,
): Promise<LaterGoods[]> {
  const { movimiento } = after
  if (!movesGoods(before.movimiento) || !movesGoods(movimiento)) return []
  const stored = new Map(before.lines.map((line) => [line.id, line]))
  const grown = after.lines.filter(({ id, productoId, cantidad }) => {
    const old = stored.get(id)
    return productoId && (old?.productoId !== productoId || cantidad > old.cantidad)
  })
  if (!grown.length) return []
  const momentOf = ({ movidoEn }: MovimientoProducto) => movidoEn ?? movimiento.fecha
  const ids = grown.map(({ productoId }) => productoId!)
  const since = Math.min(...grown.map(momentOf))
  const counted = await readCounted(reader, storesOf(movimiento), since, ids)
  const isCounted = new Set(
    grown.flatMap((line) =>
      counted.get(line.productoId!)! >= momentOf(line) ? [line.id, line.parentId] : [],
    ),
  )
  return after.lines.flatMap((line) =>
    isCounted.has(line.id) && !isComponent(after.lines, line)
      ? { line, added: roundQuantity(line.cantidad - (stored.get(line.id)?.cantidad ?? 0)) }
      : [],
  )
}

const movesGoods = ({ tipoMovimiento, estadoCompra }: Movimiento) =>
  tipoMovimiento === DocumentType.compra
    ? estadoCompra === PurchaseState.completado
    : tipoMovimiento !== DocumentType.comprobacion

const storesOf = ({ tipoMovimiento, tiendaId, clienteId }: Movimiento) =>
  tipoMovimiento === DocumentType.transferencia && clienteId ? [tiendaId, clienteId] : [tiendaId]

const isComponent = (lines: readonly MovimientoProducto[], { parentId }: MovimientoProducto) =>
  !!parentId && lines.some(({ id }) => id === parentId)

/**
 * The lines after the edit, with the added goods on lines of their own that move now. What the document had before
 * keeps its moment.
 */
export function moveNow(
  before: StoredDocument,
  { movimiento, lines }: StoredDocument,
  later: readonly LaterGoods[],
  now: number,
): MovimientoProducto[] {
  const stored = new Map(before.lines.map((line) => [line.id, line]))
  const partsOf = groupBy(lines, ({ parentId }) => parentId)
  const changed = new Map<string, MovimientoProducto>()
  const own: DocumentLine[] = []
  /** A new line, or a component that became another variant, moves now in any case. */
  const isNew = ({ id, productoId }: MovimientoProducto) => stored.get(id)?.productoId !== productoId
  for (const { line, added } of later) {
    const [first, ...parts] = [line, ...(partsOf.get(line.id) ?? [])].map((row) =>
      isNew(row) ? { ...row, movidoEn: now } : row,
    )
    const isGrown = stored.has(line.id) && added > 0
    const { apart, rest } = isGrown
      ? splitLine(first!, parts, newId(), (row) => row.cantidad - stored.get(row.id)!.cantidad)
      : { apart: [], rest: [first!, ...parts] }
    own.push(...apart.map((row) => ({ ...row, movidoEn: now })))
    for (const row of rest) changed.set(row.id, row)
  }
  // Rows that stay as they were remain the same objects, or they would be written again.
  const kept = (row: MovimientoProducto) => {
    const old = stored.get(row.id)
    return old && !Object.keys(differences(old, row)).length ? old : row
  }
  return [
    ...lines.map((line) => kept(changed.get(line.id) ?? line)),
    // Behind those that the edit itself has added.
    ...toRows(movimiento, own, now + 1),
  ]
}
