import { and, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { cloudNow } from '../../database/cloudTime'
import { alive } from '../../database/conditions'
import { listed } from '../../database/stockRule'
import { productAttributes, productos } from '../../database/tables'

/** Marks products and their attributes as deleted. Old documents still name them. */
export async function removeProducts(tx: Tx, ids: readonly string[]): Promise<void> {
  if (!ids.length) return
  const these = sql`(${listed([...ids])})`
  const gone = { isDeleted: true, lastModifiedAt: cloudNow() }
  await tx
    .update(productos)
    .set(gone)
    .where(and(inArray(productos.id, these), alive(productos)))
  await tx
    .update(productAttributes)
    .set(gone)
    .where(and(inArray(productAttributes.productId, these), alive(productAttributes)))
}
