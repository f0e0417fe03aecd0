import { and, eq, lte, max, type SQL } from 'drizzle-orm'
import type { Reader } from '../../database'
import { type DocumentType, HIGHEST_NUMBER, movimientos } from '../../database/tables'

/** The number of the first document of a type. */
const FIRST = 500

/**
 * The number of a new document: each type counts on its own, over all stores, and never gives that of a deleted one
 * again. Two phones that are offline can give the same number; documents are told apart by their ids.
 */
export async function nextDocumentNumber(tx: Reader, tipoMovimiento: DocumentType): Promise<number> {
  const highest = await readHighest(tx, eq(movimientos.tipoMovimiento, tipoMovimiento))
  return highest[0]?.numero ? highest[0].numero + 1 : FIRST
}

/** The number of a repair's sale and of an adjustment: they follow whatever the business made last. */
export async function nextOwnerDocumentNumber(tx: Reader): Promise<number> {
  const highest = await readHighest(tx)
  return (highest[0]?.numero ?? 0) + 1
}

const readHighest = (tx: Reader, ofType?: SQL) =>
  tx
    .select({ numero: max(movimientos.numeroDocumento) })
    .from(movimientos)
    .where(and(ofType, lte(movimientos.numeroDocumento, HIGHEST_NUMBER)))
