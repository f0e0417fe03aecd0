import { and, desc, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive, sameEverywhere } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { newRecord } from '../../database/records/newRecord'
import { type Producto, productos } from '../../database/tables'
import { barcodeForms } from '../../inventory/catalogue/barcodes'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { differences } from '../../lib/differences'
import { groupBy } from '../../lib/groupBy'
import { deriveId, newId, textInId } from '../../lib/ids'
import { roundMoney } from '../../lib/money'
import { followPrices, type PriceChange } from '../../products/saving/followPrices'
import { portionsOf } from '../portions'
import { barcodeOf, type Entry, firstNumber, textOf } from './entries'
import type { StoreLine } from './importedStock'

export interface ImportRun {
  ownerId: string
  /** What the file brings for the first time goes to this store. */
  tiendaId: string
  /** One time for all of it. */
  now: number
}

/** In characters. */
const LONGEST_PICTURE = 700_000

/** Longer ones may begin alike. */
const LONGEST_ID = 190

/**
 * What every record of a file begins with. Two phones that import one file before they hear of each other make the same
 * records: written with `tx.insertOnce`.
 */
export function importedRecord(
  { ownerId, now }: ImportRun,
  kind: 'producto' | 'documento' | 'gasto',
  legacy_id: string,
) {
  const text = textInId(legacy_id)
  const id = text.length > LONGEST_ID ? newId() : deriveId(ownerId, 'importado', kind, text)
  return { ...newRecord(ownerId, now), id, legacy_id }
}

/** The products that came from a file, by their ids there. Deleted ones are known too, and stay deleted. */
export async function readImported(tx: Tx): Promise<Map<string, Producto>> {
  const rows = await tx
    .select()
    .from(productos)
    .where(sql`${productos.legacy_id} <> ''`)
    // Of two with one id the last stays in the map: one that still exists, and the same everywhere.
    .orderBy(desc(productos.isDeleted), desc(productos.id))
  return new Map(rows.map((row) => [row.legacy_id!, row]))
}

/**
 * Recognises products that the shop had before, from a price list say, by their barcodes, and notes the ids that a file has
 * for them: made anew, each would be there twice.
 */
export async function recogniseProducts(tx: Tx, entries: readonly Entry[], products: Map<string, Producto>) {
  const unknown = entries.flatMap((entry) => {
    const [legacyId, codigo] = [textOf(entry.id), barcodeOf(entry)]
    return legacyId && codigo && !products.has(legacyId) ? { legacyId, codes: barcodeForms(codigo) } : []
  })
  const own = await tx
    .select()
    .from(productos)
    .where(
      and(
        inArray(productos.codigoBarras, sql`(${selectIds(unknown.flatMap(({ codes }) => codes))})`),
        sql`ifnull(${productos.legacy_id}, '') = ''`,
        alive(productos),
      ),
    )
    .orderBy(sameEverywhere(productos))
  const byCode = new Map(own.map((product) => [product.codigoBarras, product]))
  const recognised: Producto[] = []
  for (const { legacyId, codes } of unknown) {
    const product = codes.map((code) => byCode.get(code)).find(Boolean)
    if (!product || products.has(legacyId)) continue
    byCode.delete(product.codigoBarras)
    products.set(legacyId, { ...product, legacy_id: legacyId })
    recognised.push({ ...product, legacy_id: legacyId })
  }
  await tx.upsert(productos, recognised)
}

function price(...values: unknown[]): number | undefined {
  const amount = firstNumber(...values)
  return amount === undefined || amount < 0 ? undefined : roundMoney(amount)
}

/** A picture in a folder of another device can't be opened here, and the cloud takes no record beyond a megabyte. */
const isPicture = (address: string) =>
  /^(https?:|data:image\/)/i.test(address) && address.length < LONGEST_PICTURE

/** What an entry says. What it doesn't mention is missing, and stays as it is. */
function statedBy(entry: Entry) {
  const image = textOf(entry.image)
  return {
    nombre: textOf(entry.name),
    imagenUrl: image && isPicture(image) ? image : undefined,
    precioCompraPromedio: price(entry.purchasePrice, entry.cost),
    precioPublico: price(entry.retailPrice, entry.price),
    precioMayorista: price(entry.wholesalePrice),
    codigoBarras: barcodeOf(entry),
  }
}

const createProduct = (run: ImportRun, legacyId: string): Producto => ({
  ...importedRecord(run, 'producto', legacyId),
  nombre: legacyId,
  precioPublico: 0,
  precioCompraPromedio: 0,
  categoriaId: '',
  isKit: false,
  descripcion: null,
  codigoBarras: null,
  precioMayorista: null,
  imagenLocalUri: null,
  imagenUrl: null,
  tipoArticuloId: null,
  marcaId: null,
  proveedorId: null,
  attributesSummary: null,
  ubicacionId: null,
  parentId: null,
  costoInicial: null,
  costoInicialEn: null,
})

/**
 * Creates the products of a file, or brings them up to date, and enters them in `products`. Gives the stock that the
 * file has for them. `untouched` are the known ones that nothing happened to since an import, each with its store: of
 * all others the shop knows stock and cost better than the file.
 */
export async function importProducts(
  tx: Tx,
  run: ImportRun,
  entries: readonly Entry[],
  products: Map<string, Producto>,
  untouched: ReadonlyMap<string, string>,
): Promise<StoreLine[]> {
  const known = new Set([...products.values()].map(({ id }) => id))
  const written = new Set(known)
  /** By product: of two entries with one id the last counts. */
  const stock = new Map<string, StoreLine>()
  for (const [portion] of portionsOf(entries)) {
    const changed = new Map<string, Producto>()
    const changes: PriceChange[] = []
    for (const entry of portion) {
      const legacyId = textOf(entry.id)
      if (!legacyId) continue
      const before = products.get(legacyId) ?? createProduct(run, legacyId)
      const isNew = !known.has(before.id)
      const tiendaId = isNew ? run.tiendaId : untouched.get(before.id)
      const { precioCompraPromedio, nombre, ...stated } = statedBy(entry)
      const news = differences(before, {
        ...stated,
        ...(tiendaId && { precioCompraPromedio }),
        // A variant is called after its product.
        ...(!before.parentId && { nombre }),
      })
      const isChanged = isNew || Object.keys(news).length > 0
      const product = isChanged ? { ...before, ...withTypedCost(news, run.now) } : before
      products.set(legacyId, product)
      if (isChanged) changed.set(product.id, product)
      if (isChanged && !isNew) changes.push({ before, after: product })
      const cantidad = firstNumber(entry.stock, entry.quantity) ?? (isNew ? 0 : undefined)
      if (!tiendaId || cantidad === undefined || product.isDeleted) continue
      const precioUnitario = product.precioCompraPromedio ?? 0
      stock.set(product.id, { tiendaId, productoId: product.id, cantidad, precioUnitario })
    }
    const rows = groupBy(changed.values(), ({ id }) => written.has(id))
    await tx.insertOnce(productos, ...(rows.get(false) ?? []))
    await tx.upsert(productos, rows.get(true) ?? [])
    await followPrices(tx, changes, () => [...products.values()].map(({ id }) => id), run.now)
    for (const id of changed.keys()) written.add(id)
  }
  return [...stock.values()]
}
