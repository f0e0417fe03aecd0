import { and, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { queryEmpresa } from '../../database/records/businessRecords'
import { AttributeKey, productos, type VariantOption } from '../../database/tables'
import { openBusiness } from '../../session/business/workplace'
import { readAttributes } from '../variants/readAttributes'
import { completeOptions, readVariantValues } from '../variants/variantValues'
import { saveAttributes } from './saveAttributes'

/**
 * Writes the option list of a product, with the values of all variants that it has by now: another phone may have added
 * some. So save the variants first.
 */
export async function saveOptions(
  tx: Tx,
  parentId: string,
  options: readonly VariantOption[],
): Promise<void> {
  const variants = await tx
    .select({ id: productos.id })
    .from(productos)
    .where(and(eq(productos.parentId, parentId), alive(productos)))
  const [empresa] = await queryEmpresa(tx, openBusiness())
  const context = { options, tipoNegocio: empresa?.tipoNegocio }
  const attributes = await readAttributes(
    tx,
    variants.map(({ id }) => id),
  )
  const values = [...attributes.values()].map((own) => readVariantValues(own, context).values)
  const list = completeOptions(options, values)
  const value = variants.length && list.length ? JSON.stringify(list) : null
  await saveAttributes(tx, [{ productId: parentId, attributeKey: AttributeKey.variantOptions, value }])
}
