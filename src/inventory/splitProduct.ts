import { and, eq, or, sql } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { Tx } from '../database'
import { alive } from '../database/query/conditions'
import { kitItems, metasVentas, type Producto, promocionesConfig, variantSummary } from '../database/tables'
import { createParent } from './newParent'

/**
 * Makes a product the first variant of a new one, and gives the new one. What is sold of it meanwhile, also on other phones, so
 * leaves the shelf. `values` are its own, by the names of the options; `own` is what the new one has in place of what it would
 * take over.
 */
export async function splitProduct(
  tx: Tx,
  ownerId: string,
  product: Producto,
  values: Readonly<Record<string, string>>,
  own?: Partial<Producto>,
): Promise<Producto> {
  const attributes = Object.entries(values).map(([attributeKey, attributeValue]) => ({
    attributeKey,
    attributeValue,
  }))
  const options = Object.entries(values).map(([name, value]) => ({ name, values: [value] }))
  const variant = { product, summary: variantSummary(values), values: attributes }
  const parent = await createParent(tx, ownerId, [variant], options, own)
  await takePlace(tx, product, parent)
  return parent
}

/**
 * Names the parent wherever the product was named as the only one of its kind: in kits, where one of any rose stays one, in
 * promotions and in goals.
 */
async function takePlace(tx: Tx, { id }: Producto, parent: Producto) {
  await tx
    .update(kitItems)
    .set({ productoId: parent.id, varianteLibre: true })
    .where(and(eq(kitItems.productoId, id), alive(kitItems)))

  const [before, after] = [JSON.stringify(id), JSON.stringify(parent.id)]
  const isNamed = (list: SQLiteColumn) => sql`instr(${list}, ${before})`
  const renamed = (list: SQLiteColumn) => sql`replace(${list}, ${before}, ${after})`
  const { condTargetsStr, rewardTargetsStr } = promocionesConfig
  await tx
    .update(promocionesConfig)
    .set({ condTargetsStr: renamed(condTargetsStr), rewardTargetsStr: renamed(rewardTargetsStr) })
    .where(and(or(isNamed(condTargetsStr), isNamed(rewardTargetsStr)), alive(promocionesConfig)))
  const { filtrosObjetivo } = metasVentas
  await tx
    .update(metasVentas)
    .set({ filtrosObjetivo: renamed(filtrosObjetivo) })
    .where(and(isNamed(filtrosObjetivo), alive(metasVentas)))
}
