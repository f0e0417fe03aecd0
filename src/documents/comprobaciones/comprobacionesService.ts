import { toLines } from '../../cart/storedItems'
import { type Tx, write } from '../../database'
import { cloudNow } from '../../database/cloudTime'
import { getStocks } from '../../database/stock'
import { movesAfter } from '../../database/stockRule'
import { DocumentType, type Movimiento, UNLIMITED_STOCK } from '../../database/tables'
import { countTotals } from '../../ledger/documents/countTotals'
import { createDocument } from '../../ledger/documents/createDocument'
import { updateDocument } from '../../ledger/documents/updateDocument'
import { groupBy } from '../../lib/groupBy'
import { sumQuantities } from '../../lib/quantities'
import { requirePermission } from '../../session/business/permissions'
import type { Comprobacion, CountItem, StoredComprobacion } from './comprobacion'

/** Makes the store hold what was counted. Counting takes hours in which the shop stays open. */
export async function createComprobacion(
  tiendaId: string,
  { cartItems, comments }: Comprobacion,
): Promise<Movimiento> {
  await requirePermission('comprobaciones_crear')
  return write('guardarComprobacion', async (tx) => {
    const lines = await bringUpToDate(tx, tiendaId, cartItems)
    return createDocument(tx, {
      ...{ tipoMovimiento: DocumentType.comprobacion, tiendaId },
      comentarios: comments.trim(),
      lines,
      ...countTotals(lines),
    })
  })
}

/**
 * What lies there now: what was typed, and what came and went since. The stock of that moment wouldn't tell: somebody
 * else may have counted the same shelf meanwhile, or a phone without network have sold from it before.
 */
async function bringUpToDate(tx: Tx, tiendaId: string, items: readonly CountItem[]) {
  const ids = items.flatMap(({ product }) => product?.id ?? [])
  const stock = await getStocks(ids, tiendaId, tx)
  const first = items.reduce((first, { countedAt = first }) => Math.min(first, countedAt), cloudNow())
  const moves = groupBy(
    await tx.values<[productoId: string, fecha: number, cantidad: number]>(movesAfter(tiendaId, first)),
    ([productoId]) => productoId,
  )
  return toLines(items).map((line, index) => {
    const { quantity, countedAt } = items[index]!
    const before = stock.get(line.productoId ?? '') ?? 0
    // Somebody may have stopped counting it altogether.
    if (countedAt === undefined)
      return { ...line, before, cantidad: before < UNLIMITED_STOCK ? before : quantity }
    const since = (moves.get(line.productoId ?? '') ?? []).filter(([, fecha]) => fecha > countedAt)
    return {
      ...line,
      before,
      cantidad: sumQuantities([quantity, ...since.map(([, , cantidad]) => cantidad)]),
    }
  })
}

/** Saves what was changed. The check keeps its date, so its lines hold what was there on that day. */
export async function updateComprobacion(
  { loaded, comprobacion: before }: StoredComprobacion,
  { cartItems, comments }: Comprobacion,
): Promise<Movimiento> {
  await requirePermission('comprobaciones_editar')
  const comentarios = comments.trim()
  return write('guardarComprobacion', (tx) =>
    updateDocument(tx, loaded.movimiento.id, {
      loaded,
      comentarios: comentarios === before.comments.trim() ? undefined : comentarios,
      lines: toLines(cartItems, loaded.lines),
    }),
  )
}
