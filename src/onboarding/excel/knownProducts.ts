import { and, inArray, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { newRecord } from '../../database/records/newRecord'
import {
  type Producto,
  productos,
  productoUbicaciones,
  type Servicio,
  servicios,
} from '../../database/tables'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { differences } from '../../lib/differences'
import { followPrices, readParentsInStep } from '../../products/saving/followPrices'
import { barcodeOf } from '../barcodes'
import { readPastStock } from '../readPastStock'
import type { DuplicateMatch } from './duplicates'
import { positive } from './file/importRows'
import type { Files } from './fileProducts'
import type { ImportPlan } from './importPlan'
import { countKnownProduct, quantityOf, type StockLine } from './stockLines'

/** What a row says about an article of the shop, as far as that is new. */
function newsOf(item: Producto | Servicio, { row }: DuplicateMatch, files: Files) {
  const { categoriaId, ...filing } = files.filingOf(row)
  return differences<Partial<Producto>>(item, {
    ...filing,
    categoriaId: row.isBelowTitle ? undefined : categoriaId,
    descripcion: row.descripcion || undefined,
    // Suppliers have numbers of their own: the scanner must go on finding what stands on the shelf.
    codigoBarras: barcodeOf(item) ? undefined : row.codigoBarras || undefined,
    precioPublico: positive(row.precioPublico),
    precioCompraPromedio: positive(row.precioCompra),
  })
}

/** The product with what its row says; the same object when that is nothing new. */
function corrected(product: Producto, match: DuplicateMatch, files: Files, now: number): Producto {
  const news = newsOf(product, match, files)
  return Object.keys(news).length > 0 ? { ...product, ...withTypedCost(news, now) } : product
}

/** Says that an article keeps its code where its row has another one. */
function describeKeptCode(item: Producto | Servicio, { row }: DuplicateMatch): string[] {
  const [own, other] = [barcodeOf(item), barcodeOf(row)]
  return own && other && own !== other
    ? [`Fila ${row.fila}: "${item.nombre}" conserva el código ${item.codigoBarras}, no ${row.codigoBarras}`]
    : []
}

/** What came of a part of the rows that mean articles of the shop. */
interface Updated {
  count: number
  /** Their lines of the stock check. */
  lines: StockLine[]
  /** What was left out, and why. */
  warnings: string[]
  /** The rows that have another code than their article. */
  keptCodes: string[]
}

const describeDeleted = ({ row, matchedProduct }: DuplicateMatch) =>
  `Fila ${row.fila}: "${matchedProduct.nombre}" se eliminó mientras tanto y no se importó`

/** Gives services the price, description and category that the file has for them. They have no stock. */
export async function updateServices(
  tx: Tx,
  { infoAction }: ImportPlan,
  matches: readonly DuplicateMatch[],
  files: Files,
): Promise<Updated> {
  const ids = matches.map(({ matchedProduct }) => matchedProduct.id)
  const found = await tx
    .select()
    .from(servicios)
    .where(and(inArray(servicios.id, sql`(${selectIds(ids)})`), alive(servicios)))
  const services = new Map(found.map((service) => [service.id, service]))
  const known = matches.flatMap((match) => {
    const service = services.get(match.matchedProduct.id)
    return service ? { match, service } : []
  })
  const isUpdated = infoAction === 'update'
  const changed = known.map(({ match, service }) => {
    const news = newsOf(service, match, files)
    return {
      ...service,
      precioPublico: news.precioPublico ?? service.precioPublico,
      descripcion: news.descripcion ?? service.descripcion,
      categoriaId: news.categoriaId ?? service.categoriaId,
      codigoBarras: news.codigoBarras ?? service.codigoBarras,
    }
  })
  if (isUpdated) await tx.upsert(servicios, changed)
  const counted = known.filter(({ match }) => quantityOf(match.row) !== undefined)
  return {
    count: known.length,
    lines: [],
    warnings: [
      ...counted.map(
        ({ match, service }) => `Fila ${match.row.fila}: "${service.nombre}" es un servicio y no tiene stock`,
      ),
      ...matches.filter(({ matchedProduct }) => !services.has(matchedProduct.id)).map(describeDeleted),
    ],
    keptCodes: isUpdated ? known.flatMap(({ match, service }) => describeKeptCode(service, match)) : [],
  }
}

/**
 * Brings products of the shop up to date. Minutes may have passed since the file was compared, so it begins with what the
 * products and their stock are now.
 */
export async function updateProducts(
  tx: Tx,
  plan: ImportPlan,
  matches: readonly DuplicateMatch[],
  files: Files,
  now: number,
): Promise<Updated> {
  const ids = matches.map(({ matchedProduct }) => matchedProduct.id)
  const found = await tx
    .select()
    .from(productos)
    .where(and(inArray(productos.id, sql`(${selectIds(ids)})`), alive(productos)))
  const products = new Map(found.map((product) => [product.id, product]))
  const named = plan.duplicateMatches.map(({ matchedProduct }) => matchedProduct.id)
  const isUpdated = plan.infoAction === 'update'
  const manyPrices = isUpdated ? await readManyPrices(tx, ids, named) : new Set()
  const warnings: string[] = []
  const known = matches.flatMap((match) => {
    const product = products.get(match.matchedProduct.id)
    if (!product) return []
    const { row } = match
    const isUnsure =
      manyPrices.has(product.id) && (row.precioPublico || product.precioPublico) !== product.precioPublico
    if (!isUnsure) return { match, product }
    warnings.push(
      `Fila ${row.fila}: Las variantes de "${product.nombre}" tienen precios distintos, y no se modificaron`,
    )
    return { match: { ...match, row: { ...row, precioPublico: undefined } }, product }
  })
  if (isUpdated) {
    const followVariants = await readParentsInStep(
      tx,
      known.map(({ product }) => product),
    )
    const changes = known.map(({ match, product }) => ({
      before: product,
      after: corrected(product, match, files, now),
    }))
    await tx.upsert(
      productos,
      changes.map(({ after }) => after),
    )
    await followPrices(tx, changes, () => named, now)
    await followVariants()
    const places = known.flatMap(({ match, product }) =>
      files.placesOf(match.row).map((ubicacionId) => ({ productoId: product.id, ubicacionId })),
    )
    await addPlaces(tx, plan.ownerId, places)
  }
  const counts = plan.stockAction !== 'ignore'
  const stock = await readPastStock(tx, { tiendaId: plan.tiendaId, until: now }, counts ? ids : [])
  const counted = known.map(({ match, product }) =>
    countKnownProduct(match, product, plan.stockAction, stock.get(product.id) ?? 0),
  )
  const deleted = matches.filter(({ matchedProduct }) => !products.has(matchedProduct.id))
  return {
    count: known.length,
    lines: counted.flatMap(({ line }) => line ?? []),
    warnings: [
      ...warnings,
      ...counted.flatMap(({ warning }) => warning ?? []),
      ...deleted.map(describeDeleted),
    ],
    keptCodes: isUpdated ? known.flatMap(({ match, product }) => describeKeptCode(product, match)) : [],
  }
}

/**
 * The products whose variants have different prices. These stay as they are: the file's one price for the product fits none of
 * them, or only the cheapest. Variants that the file names don't count, as it has their prices too.
 */
export async function readManyPrices(reader: Reader, ids: readonly string[], named: readonly string[]) {
  const rows = await reader.values<[productoId: string]>(sql`
    select p.id from productos p join productos v on v.parent_id = p.id and v.is_deleted = 0
    where p.id in (${selectIds(ids)}) and v.id not in (${selectIds(named)})
    group by p.id
    having sum(v.precio_publico in (0, p.precio_publico)) < min(2, count(*))`)
  return new Set(rows.map(([id]) => id))
}

/** Adds the locations that a file names to those that its products have already. */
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
