import { eq } from 'drizzle-orm'
import type { Reader } from '../../database'
import { productos } from '../../database/tables'
import { deriveId, newId, textInId } from '../../lib/ids'
import { openBusiness } from '../../session/business/workplace'

/**
 * The id of a new variant. Two phones that both give a product the same one make one: or the shop would have its pieces
 * twice. After a deleted one the next is another, without its history.
 */
export async function variantId(reader: Reader, parentId: string, summary: string): Promise<string> {
  const derived = deriveId(openBusiness(), 'variante', parentId, textInId(summary))
  return (await reader.$count(productos, eq(productos.id, derived))) ? newId() : derived
}
