import { and, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive, sameEverywhere } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { newRecord } from '../../database/records/newRecord'
import { type ProductAttribute, productAttributes } from '../../database/tables'
import { fieldCategory } from '../../inventory/productFields'
import { groupBy } from '../../lib/groupBy'
import { openBusiness } from '../../session/business/workplace'

export interface AttributeChange {
  productId: string
  attributeKey: string
  /** Nothing, or a blank text, takes the attribute away. */
  value: string | null | undefined
}

/** Sets attributes of products and variants, of any number at once. All others stay, and so do equal ones. */
export async function saveAttributes(tx: Tx, changes: readonly AttributeChange[]): Promise<void> {
  if (!changes.length) return
  const userId = openBusiness()
  const ids = [...new Set(changes.map(({ productId }) => productId))]
  const found = await tx
    .select()
    .from(productAttributes)
    .where(and(inArray(productAttributes.productId, sql`(${selectIds(ids)})`), alive(productAttributes)))
    .orderBy(sameEverywhere(productAttributes))
  const stored = groupBy(found, ({ productId, attributeKey }) => `${productId} ${attributeKey}`)
  const rows = changes.flatMap(({ productId, attributeKey, value }): ProductAttribute[] => {
    const [first, ...others] = stored.get(`${productId} ${attributeKey}`) ?? []
    const attributeValue = value?.trim()
    if (!attributeValue) {
      return first ? [first, ...others].map((row) => ({ ...row, isDeleted: true })) : []
    }
    if (first?.attributeValue === attributeValue) return []
    const attributeCategory = fieldCategory(attributeKey) ?? null
    const row = first ?? { ...newRecord(userId), productId, attributeKey, attributeCategory }
    return [{ ...row, attributeValue }]
  })
  await tx.upsert(productAttributes, rows)
}
