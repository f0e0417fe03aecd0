import { eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { freeId } from '../../database/records/freeId'
import { newRecord } from '../../database/records/newRecord'
import { AttributeKey, type Producto, productos, variantName } from '../../database/tables'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { deriveId } from '../../lib/ids'
import { saveAttributes } from '../../products/saving/saveAttributes'
import { readAttributes } from '../../products/variants/readAttributes'
import { valuesInSummary } from '../../products/variants/variantValues'

/**
 * Puts a product without variants below a new one, as its first variant: it keeps code, price and stock. Gives the new one.
 * `names` are those of the options that tell it from the variants to come.
 */
export async function splitProduct(
  tx: Tx,
  ownerId: string,
  product: Producto,
  names: readonly string[],
): Promise<Producto> {
  const values = valuesInSummary(
    product.attributesSummary,
    names.map((name) => ({ name, values: [] })),
  )
  const options = names.map((name) => ({ name, values: values[name] ? [values[name]] : [] }))
  const parent: Producto = {
    ...product,
    ...newRecord(ownerId),
    // Two phones that both split it make one product.
    id: await freeId(tx, productos, deriveId(ownerId, 'grupo', product.id)),
    codigoBarras: null,
    legacy_id: null,
    attributesSummary: null,
    costoInicial: null,
    costoInicialEn: null,
    ...withTypedCost({ precioCompraPromedio: product.precioCompraPromedio }),
  }
  await tx.insertOnce(productos, parent)
  await tx
    .update(productos)
    .set({ parentId: parent.id, nombre: variantName(product.nombre, product.attributesSummary) })
    .where(eq(productos.id, product.id))

  const own = (await readAttributes(tx, [product.id])).get(product.id) ?? {}
  const ofParent = { ...own, [AttributeKey.variantOptions]: JSON.stringify(options) }
  const changesOf = (productId: string, attributes: Record<string, string>) =>
    Object.entries(attributes).map(([attributeKey, value]) => ({ productId, attributeKey, value }))
  await saveAttributes(tx, [...changesOf(parent.id, ofParent), ...changesOf(product.id, values)])
  return parent
}
