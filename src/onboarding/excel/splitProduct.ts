import { eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { freeId } from '../../database/records/freeId'
import { newRecord } from '../../database/records/newRecord'
import {
  AttributeKey,
  type ProductAttribute,
  type Producto,
  productAttributes,
  productos,
  variantName,
} from '../../database/tables'
import { optionsAttribute, optionValueAttribute } from '../../inventory/variantAttributes'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { deriveId } from '../../lib/ids'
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
  const options = names.map((name) => ({ name, values: [] }))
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
  const ofParent = Object.entries(own).map(([attributeKey, attributeValue]) => ({
    attributeKey,
    attributeValue,
  }))
  const values = Object.entries(valuesInSummary(product.attributesSummary, options))
  const toRow =
    (productId: string) => (attribute: Pick<ProductAttribute, 'attributeKey' | 'attributeValue'>) => ({
      ...newRecord(ownerId),
      ...attribute,
      productId,
      attributeCategory: null,
    })
  await tx.upsert(productAttributes, [
    ...[
      ...ofParent.filter(({ attributeKey }) => attributeKey !== AttributeKey.variantOptions),
      optionsAttribute(...options),
    ].map(toRow(parent.id)),
    ...values.map(([name, value]) => optionValueAttribute(name, value)).map(toRow(product.id)),
  ])
  return parent
}
