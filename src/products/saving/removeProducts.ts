import { and, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { productAttributes, productos } from '../../database/tables'

/** Marks products and their attributes as deleted. Old documents still name them. */
export async function removeProducts(tx: Tx, ids: readonly string[]): Promise<void> {
  if (!ids.length) return
  const these = sql`(${selectIds([...ids])})`
  await tx
    .update(productos)
    .set({ isDeleted: true, unidoEn: null, unidoCon: null })
    .where(and(inArray(productos.id, these), alive(productos)))
  await tx
    .update(productAttributes)
    .set({ isDeleted: true })
    .where(and(inArray(productAttributes.productId, these), alive(productAttributes)))
}
