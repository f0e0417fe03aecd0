import { sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import type { DocumentLine } from './documentLines'

/** SQL for whether `v` is a size that was taken away from `p`, which has none any more and so has its own stock. */
export const isLostSize = sql`v.is_deleted = 1 and p.is_deleted = 0
  and not exists (select 1 from productos s where s.parent_id = p.id and s.is_deleted = 0)`

/**
 * The lines of goods that move now, with the product in place of its sizes that were taken away: what comes or goes of them is
 * in its stock. The lines keep the name of the size.
 */
export async function withoutLostSizes(
  reader: Reader,
  lines: readonly DocumentLine[],
): Promise<readonly DocumentLine[]> {
  const ids = lines.flatMap(({ productoId }) => productoId || [])
  const lost = await reader.values<[id: string, productoId: string, nombre: string]>(sql`
    select v.id, p.id, v.nombre from productos v cross join productos p on p.id = v.parent_id
    where v.id in (${selectIds(ids)}) and ${isLostSize}`)
  if (!lost.length) return lines
  const productOf = new Map(lost.map(([id, productoId, nombre]) => [id, { productoId, nombre }]))
  return lines.map((line) => {
    const product = productOf.get(line.productoId ?? '')
    if (!product) return line
    // On a return this column says what happens to the goods.
    const nombreManual = line.nombreManual || product.nombre
    return { ...line, productoId: product.productoId, nombreManual }
  })
}
