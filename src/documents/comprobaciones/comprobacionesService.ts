import { toLines } from '../../cart/storedItems'
import { type Tx, write } from '../../database'
import { cloudNow, cloudTimeOf } from '../../database/cloud/cloudTime'
import { getStocks } from '../../database/stock/stock'
import { DocumentType, type Movimiento, UNLIMITED_STOCK } from '../../database/tables'
import { countTotals, withStockBefore } from '../../ledger/documents/countTotals'
import { createDocument } from '../../ledger/documents/createDocument'
import type { DocumentLine } from '../../ledger/documents/documentLines'
import type { LoadedDocument } from '../../ledger/documents/readDocument'
import { updateDocument } from '../../ledger/documents/updateDocument'
import { requirePermission } from '../../session/business/permissions'
import { requireStore, workplaceIn } from '../../session/business/workplace'
import type { Comprobacion, CountItem, StoredComprobacion } from './comprobacion'

/** Makes the store hold what was counted. */
export async function createComprobacion(
  tiendaId: string,
  { cartItems, comments }: Comprobacion,
): Promise<Movimiento> {
  await requirePermission('comprobaciones_crear')
  await workplaceIn(tiendaId)
  return write('guardarComprobacion', async (tx) => {
    const counts = await readCounts(tx, tiendaId, cartItems)
    const lines = await withStockBefore(tx, { id: '', tiendaId, fecha: cloudNow() }, counts)
    return createDocument(tx, {
      tipoMovimiento: DocumentType.comprobacion,
      tiendaId,
      comentarios: comments.trim(),
      lines: lines.map((line) => ({ ...line, esperado: line.before })),
      ...countTotals(lines),
    })
  })
}

/**
 * Counting takes hours in which the shop stays open, here and on phones without network. So each number holds for the
 * moment when it was typed. What nobody typed only tells what should be there, and counts nothing.
 */
async function readCounts(tx: Tx, tiendaId: string, items: readonly CountItem[]): Promise<DocumentLine[]> {
  const untouched = items.flatMap(({ product, countedAt }) => (countedAt === undefined && product?.id) || [])
  const stock = await getStocks(untouched, tiendaId, tx)
  return toLines(items).map((line, index) => {
    const { countedAt } = items[index]!
    if (countedAt !== undefined) return { ...line, movidoEn: cloudTimeOf(countedAt) }
    const now = stock.get(line.productoId ?? '') ?? 0
    // Somebody may have stopped counting it altogether.
    return { ...line, cantidad: now < UNLIMITED_STOCK ? now : line.cantidad, movidoEn: 0 }
  })
}

/**
 * The lines of a stored check after its edit. What was counted before keeps its moment. Any other number holds for the moment
 * when it was typed, as in a new check. Then it has a line of its own: two phones that both count a product so don't mix what
 * they have found.
 */
function editedLines({ lines }: LoadedDocument, items: readonly CountItem[]): DocumentLine[] {
  const stored = new Map(lines.map((line) => [line.id, line]))
  return toLines(items, lines).map((line, index) => {
    const { isCounted, countedAt } = items[index]!
    if (isCounted) return line
    if (countedAt !== undefined) return { ...line, id: undefined, movidoEn: cloudTimeOf(countedAt) }
    return stored.get(line.id ?? '') ?? { ...line, movidoEn: 0 }
  })
}

/** Saves what was changed. The check keeps its date. */
export async function updateComprobacion(
  { loaded, comprobacion: before }: StoredComprobacion,
  { cartItems, comments }: Comprobacion,
): Promise<Movimiento> {
  await requirePermission('comprobaciones_editar')
  await requireStore(loaded.movimiento.tiendaId)
  const comentarios = comments.trim()
  return write('guardarComprobacion', (tx) =>
    updateDocument(tx, loaded.movimiento.id, {
      loaded,
      comentarios: comentarios === before.comments.trim() ? undefined : comentarios,
      lines: editedLines(loaded, cartItems),
    }),
  )
}
