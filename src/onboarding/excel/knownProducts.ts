import { and, eq, inArray, type SQLWrapper, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { newRecord } from '../../database/records/newRecord'
import { type Producto, productos, productoUbicaciones } from '../../database/tables'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { followPrices } from '../../products/saving/followPrices'
import { readStock } from '../readStock'
import type { DuplicateMatch } from './duplicates'
import { positive } from './file/importRows'
import type { Files } from './fileProducts'
import type { ImportPlan } from './importPlan'
import { countKnownProduct, type StockLine } from './stockLines'

/** The product with what its row says; the same object when that is nothing new. */
function corrected(product: Producto, { row }: DuplicateMatch, files: Files, now: number): Producto {
  const stated = {
    ...files.filingOf(row),
    descripcion: row.descripcion,
    codigoBarras: row.codigoBarras,
    precioPublico: positive(row.precioPublico),
    precioCompraPromedio: positive(row.precioCompra),
  }
  const news = Object.fromEntries(
    Object.entries(stated).filter(
      ([column, value]) => value && value !== product[column as keyof typeof stated],
    ),
  )
  return Object.keys(news).length > 0 ? { ...product, ...withTypedCost(news, now) } : product
}

/**
 * Brings known products up to date. Minutes may have passed since the file was compared: what counts is what the
 * products and their stock are now.
 */
export async function updateProducts(
  tx: Tx,
  plan: ImportPlan,
  matches: readonly DuplicateMatch[],
  files: Files,
  now: number,
): Promise<{ count: number; lines: StockLine[]; warnings: string[] }> {
  const ids = matches.map(({ matchedProduct }) => matchedProduct.id)
  const found = await tx
    .select()
    .from(productos)
    .where(and(inArray(productos.id, sql`(${selectIds(ids)})`), alive(productos)))
  const products = new Map(found.map((product) => [product.id, product]))
  const known = matches.flatMap((match) => {
    const product = products.get(match.matchedProduct.id)
    return product ? { match, product } : []
  })
  if (plan.infoAction === 'update') {
    const followVariants = await readParents(tx, known)
    const changes = known.map(({ match, product }) => ({
      before: product,
      after: corrected(product, match, files, now),
    }))
    await tx.upsert(
      productos,
      changes.map(({ after }) => after),
    )
    const named = () => plan.duplicateMatches.map(({ matchedProduct }) => matchedProduct.id)
    await followPrices(tx, changes, named, now)
    await followVariants()
    const places = known.flatMap(({ match, product }) =>
      files.placesOf(match.row).map((ubicacionId) => ({ productoId: product.id, ubicacionId })),
    )
    await addPlaces(tx, plan.ownerId, places)
  }
  const counts = plan.stockAction !== 'ignore'
  const stock = await readStock(tx, { tiendaId: plan.tiendaId, until: now }, counts ? ids : [])
  const counted = known.map(({ match, product }) =>
    countKnownProduct(match, product, plan.stockAction, stock.get(product.id) ?? 0),
  )
  const deleted = matches.filter(({ matchedProduct }) => !products.has(matchedProduct.id))
  return {
    count: known.length,
    lines: counted.flatMap(({ line }) => line ?? []),
    warnings: [
      ...counted.flatMap(({ warning }) => warning ?? []),
      ...deleted.map(
        ({ row, matchedProduct }) =>
          `Fila ${row.fila}: "${matchedProduct.nombre}" se eliminó mientras tanto y no se importó`,
      ),
    ],
  }
}

const lowestOf = (id: SQLWrapper) => sql<number>`(select min(v.precio_publico)
  from productos v where v.parent_id = ${id} and v.is_deleted = 0 and v.precio_publico > 0)`

/** A file names sizes, not the product that they belong to: one that costs what its cheapest size does goes on doing so. */
async function readParents(tx: Tx, known: readonly { product: Producto }[]) {
  const parentIds = selectIds(known.flatMap(({ product }) => product.parentId || []))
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

/** Products may lie in several places: those that a file names are added to the known ones. */
async function addPlaces(tx: Tx, ownerId: string, places: { productoId: string; ubicacionId: string }[]) {
  if (places.length === 0) return
  const keyOf = (place: (typeof places)[number]) => `${place.productoId} ${place.ubicacionId}`
  const ids = places.map(({ productoId }) => productoId)
  const existing = await tx
    .select()
    .from(productoUbicaciones)
    .where(and(inArray(productoUbicaciones.productoId, sql`(${selectIds(ids)})`), alive(productoUbicaciones)))
  const known = new Set(existing.map(keyOf))
  const added = places.filter((place) => !known.has(keyOf(place)))
  await tx.upsert(
    productoUbicaciones,
    added.map((place) => ({ ...newRecord(ownerId), ...place })),
  )
}
