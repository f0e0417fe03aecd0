import { and, inArray, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { alive, sameEverywhere } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { productAttributes } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import type { Attributes } from './variantValues'

/** The attributes of several products, by their ids. Those without any are missing. */
export async function readAttributes(
  reader: Reader,
  ids: readonly string[],
): Promise<Map<string, Attributes>> {
  const { productId, attributeKey, attributeValue } = productAttributes
  const rows = await reader
    .select({ productId, attributeKey, attributeValue })
    .from(productAttributes)
    .where(and(inArray(productId, sql`(${selectIds([...ids])})`), alive(productAttributes)))
    .orderBy(sameEverywhere(productAttributes))
  // Of two rows with one key the first counts.
  const byProduct = groupBy(rows.reverse(), (row) => row.productId)
  return new Map(
    [...byProduct].map(([id, own]) => [
      id,
      Object.fromEntries(own.map((row) => [row.attributeKey, row.attributeValue])),
    ]),
  )
}
