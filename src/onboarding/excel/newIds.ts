import { inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { productos } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { deriveId, newId, textInId } from '../../lib/ids'
import { fullName, type ImportRow } from './file/importRows'

/**
 * The ids of the new products of a file, which follow from code and name, size and colour included: two phones that import one
 * file, each for itself, make the same products. Write them with `tx.insertOnce`. Rows that are alike in all that are numbered.
 */
export async function readNewIds(
  tx: Tx,
  ownerId: string,
  rows: readonly ImportRow[],
): Promise<Map<ImportRow, string>> {
  const alike = groupBy(rows, (row) => textInId(`${row.codigoBarras} ${fullName(row)}`))
  const ids = new Map(
    [...alike].flatMap(([text, group]) =>
      group.map((row, place) => [row, deriveId(ownerId, 'lista', text, place + 1)] as const),
    ),
  )
  const known = await tx
    .select({ id: productos.id })
    .from(productos)
    .where(inArray(productos.id, sql`(${selectIds([...ids.values()])})`))
  // What came from an earlier file was renamed since, got another code or was deleted: it keeps its history for itself.
  const taken = new Set(known.map(({ id }) => id))
  for (const [row, id] of ids) if (taken.has(id)) ids.set(row, newId())
  return ids
}
