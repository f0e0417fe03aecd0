import { eq } from 'drizzle-orm'
import type { Reader } from '../../database'
import { readHighestNumber } from '../../database/query/highestNumber'
import { type DocumentType, movimientos } from '../../database/tables'

/** The number of the first document of a type. */
const FIRST = 500

/**
 * The number of a new document: each type counts on its own, over all stores, and never gives that of a deleted one
 * again. Two phones that are offline can give the same number; documents are told apart by their ids.
 */
export async function nextDocumentNumber(tx: Reader, tipoMovimiento: DocumentType): Promise<number> {
  const ofType = eq(movimientos.tipoMovimiento, tipoMovimiento)
  const highest = await readHighestNumber(tx, movimientos.numeroDocumento, ofType)
  return highest ? highest + 1 : FIRST
}

/** The number of a repair's sale and of an adjustment: they follow whatever the business made last. */
export const nextOwnerDocumentNumber = async (tx: Reader): Promise<number> =>
  (await readHighestNumber(tx, movimientos.numeroDocumento)) + 1
