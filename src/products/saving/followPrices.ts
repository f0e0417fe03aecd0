import { and, eq, inArray, type SQLWrapper, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { type Producto, productos } from '../../database/tables'
import { withTypedCost } from '../../ledger/documents/averageCost'

type Price = 'precioPublico' | 'precioCompraPromedio'

export interface PriceChange {
  before: Pick<Producto, 'id' | Price>
  after: Pick<Producto, Price>
}

const isChanged = ({ before, after }: PriceChange, price: Price) => before[price] !== after[price]

/**
 * After a file has given products another price or cost: variants that had the old one, or none, go on costing what their
 * product does. Those that the file names itself have what it says.
 */
export async function followPrices(
  tx: Tx,
  changes: readonly PriceChange[],
  named: () => Iterable<string>,
  now: number,
): Promise<void> {
  const byProduct = new Map(
    changes
      .filter((change) => isChanged(change, 'precioPublico') || isChanged(change, 'precioCompraPromedio'))
      .map((change) => [change.before.id, change]),
  )
  if (!byProduct.size) return
  const variants = await tx
    .select()
    .from(productos)
    .where(and(inArray(productos.parentId, sql`(${selectIds([...byProduct.keys()])})`), alive(productos)))
  if (!variants.length) return
  const own = new Set(named())
  const following = variants.filter(({ id }) => !own.has(id))
  await tx.upsert(
    productos,
    following.map((variant) => follow(variant, byProduct.get(variant.parentId!)!, now)),
  )
}

function follow(variant: Producto, change: PriceChange, now: number): Producto {
  const { precioPublico, precioCompraPromedio } = change.after
  const follows = (price: Price) =>
    isChanged(change, price) && (!variant[price] || variant[price] === change.before[price])
  return {
    ...variant,
    ...(follows('precioPublico') && { precioPublico }),
    ...(follows('precioCompraPromedio') && withTypedCost({ precioCompraPromedio }, now)),
  }
}

const lowestOf = (id: SQLWrapper) => sql<number>`(select min(v.precio_publico)
  from productos v where v.parent_id = ${id} and v.is_deleted = 0 and v.precio_publico > 0)`

/**
 * Reads which products cost what their cheapest variant does, of those that some variants belong to. The function that it gives
 * makes them do so again, once the variants have their new prices: files name variants, and seldom their product.
 */
export async function readParentsInStep(tx: Tx, variants: readonly Pick<Producto, 'parentId'>[]) {
  const parentIds = selectIds(variants.flatMap(({ parentId }) => parentId || []))
  const inStep = await tx
    .select({ id: productos.id })
    .from(productos)
    .where(
      and(
        inArray(productos.id, sql`(${parentIds})`),
        eq(productos.precioPublico, lowestOf(sql`${productos.id}`)),
      ),
    )
  return () =>
    tx
      .update(productos)
      .set({ precioPublico: lowestOf(sql`"productos"."id"`) })
      .where(inArray(productos.id, sql`(${selectIds(inStep.map(({ id }) => id))})`))
}
