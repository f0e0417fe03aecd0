import { write } from '../../database'
import { getStocks } from '../../database/stock'
import { DocumentType, type Movimiento, UNLIMITED_STOCK } from '../../database/tables'
import { countTotals } from '../../ledger/documents/countTotals'
import { createDocument } from '../../ledger/documents/createDocument'
import { updateDocument } from '../../ledger/documents/updateDocument'
import { roundQuantity } from '../../lib/quantities'
import { toLines } from '../../sales/cart/storedItems'
import { requirePermission } from '../../session/business/permissions'
import type { Comprobacion, StoredComprobacion } from './comprobacion'

/**
 * Makes the store hold what was counted. Counting takes hours in which the shop stays open, and the check is dated when
 * it is saved: each line holds what was found more or less when it was counted, added to what is there now.
 */
export async function createComprobacion(
  tiendaId: string,
  { cartItems, comments }: Comprobacion,
): Promise<Movimiento> {
  await requirePermission('comprobaciones_crear')
  return write('guardarComprobacion', async (tx) => {
    const stock = await getStocks(
      cartItems.flatMap(({ product }) => product?.id ?? []),
      tiendaId,
      tx,
    )
    const lines = toLines(cartItems).map((line, index) => {
      const counted = cartItems[index]!
      const before = stock.get(line.productoId ?? '') ?? 0
      // Somebody may have stopped counting it, or have begun to.
      const isCounted = Math.max(before, counted.before) < UNLIMITED_STOCK
      const cantidad = isCounted
        ? roundQuantity(before + counted.quantity - counted.before)
        : counted.quantity
      return { ...line, cantidad, before }
    })
    return createDocument(tx, {
      ...{ tipoMovimiento: DocumentType.comprobacion, tiendaId },
      comentarios: comments.trim(),
      lines,
      ...countTotals(lines),
    })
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
