import { desc, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { newRecord } from '../../database/records/newRecord'
import { type Producto, productos, type Servicio, servicios } from '../../database/tables'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { differences } from '../../lib/differences'
import { groupBy } from '../../lib/groupBy'
import { deriveId, newId, textInId } from '../../lib/ids'
import { roundMoney } from '../../lib/money'
import { mapInSlices } from '../../lib/slices'
import { followPrices, readParentsInStep } from '../../products/saving/followPrices'
import type { StockLine } from '../excel/stockLines'
import { findMeanings } from '../meaning/findMeanings'
import { looseName } from '../meaning/itemIndex'
import { readKnownItems } from '../meaning/knownItems'
import { portionsOf } from '../portions'
import { barcodeOf, type Entry, firstNumber, textOf } from './entries'
import type { Touched } from './importedStock'

export interface ImportRun {
  ownerId: string
  /** The store that gets the documents, the stock and the expenses. */
  tiendaId: string
  /** The time that all records of the import are made at. */
  now: number
}

/** The longest picture that is taken over, in characters. */
const LONGEST_PICTURE = 700_000

/** `textInId` cuts off what is longer, and two long ids may begin alike: their records get new ids. */
const LONGEST_ID = 190

type Kind = 'producto' | 'documento' | 'gasto'

/**
 * The id of an imported record. Two phones that import one file each for itself give it the same, so write it with
 * `tx.insertOnce`. They may also import the files of two branches, which have counted from 1: what the file tells of it keeps such
 * records apart.
 */
export function importedId(
  { ownerId }: ImportRun,
  kind: Kind,
  legacyId: string,
  ...told: (string | number)[]
): string {
  const isLong = textInId(legacyId).length > LONGEST_ID
  return deriveId(ownerId, 'importado', kind, isLong ? newId() : textInId([legacyId, ...told].join(' ')))
}

/** The first columns of an imported record. */
export const importedRecord = (
  run: ImportRun,
  kind: Kind,
  legacy_id: string,
  ...told: (string | number)[]
) => ({
  ...newRecord(run.ownerId, run.now),
  id: importedId(run, kind, legacy_id, ...told),
  legacy_id,
})

/** The ids that files have for an article. Those of several files, as each store may have brought one, stand below each other. */
const legacyIdsOf = (legacyId: string | null) => legacyId?.split('\n') ?? []

/** The articles of the shop by the ids that files have for them. */
export interface ImportedItems {
  /** Deleted ones are known too, and stay deleted. */
  products: Map<string, Producto>
  services: Map<string, Servicio>
}

/** The id of the product that an import makes of an entry. It stays, whatever becomes of name and code. */
export const madeOf = (run: ImportRun, legacyId: string, { name }: Entry) =>
  importedId(run, 'producto', legacyId, looseName(textOf(name) ?? ''))

/** The products and services that came from a file before, or were recognised in one, to find those of these entries. */
export async function readImported(
  tx: Tx,
  run: ImportRun,
  entries: readonly Entry[],
): Promise<ImportedItems> {
  // Of two with one id the last stays in the map: one that still exists, and the same everywhere.
  const products = await tx
    .select()
    .from(productos)
    .where(sql`${productos.legacy_id} <> ''`)
    .orderBy(desc(productos.isDeleted), desc(productos.id))
  // Two phones without network may each have made an article 1. That of the file is the one that was made of its entry.
  const made = new Set(
    await mapInSlices(products.length ? entries : [], (entry) => madeOf(run, textOf(entry.id) ?? '', entry)),
  )
  products.sort((a, b) => Number(made.has(a.id)) - Number(made.has(b.id)))
  const services = await tx
    .select()
    .from(servicios)
    .where(sql`${servicios.legacy_id} <> ''`)
    .orderBy(desc(servicios.isDeleted), desc(servicios.id))
  return { products: byLegacyId(products), services: byLegacyId(services) }
}

const byLegacyId = <Row extends Producto | Servicio>(rows: readonly Row[]) =>
  new Map(rows.flatMap((row) => legacyIdsOf(row.legacy_id).map((id) => [id, row] as const)))

/**
 * Recognises what the shop had before, from a price list or from the file of another store, and notes the ids that this file has
 * for it: made anew, each product would be there twice. Gives the entries whose product can't be told for sure.
 */
export async function recogniseItems(
  tx: Tx,
  { ownerId }: ImportRun,
  entries: readonly Entry[],
  { products, services }: ImportedItems,
): Promise<Set<Entry>> {
  const isKnown = (legacyId: string) => products.has(legacyId) || services.has(legacyId)
  const isDeleted = (legacyId: string) => (products.get(legacyId) ?? services.get(legacyId))?.isDeleted
  const named = entries.flatMap((entry) => {
    const legacyId = textOf(entry.id)
    if (!legacyId || isDeleted(legacyId)) return []
    const { nombre = '', codigoBarras, precioPublico } = statedBy(entry)
    return { entry, legacyId, nombre, codigoBarras, precioPublico }
  })
  if (named.every(({ legacyId }) => isKnown(legacyId))) return new Set()
  const idsInFile = new Set(named.map(({ legacyId }) => legacyId))
  const items = (await readKnownItems(tx, ownerId)).map((item) => ({
    ...item,
    // An article whose ids this file doesn't have may be one that it has under another id.
    legacyId: legacyIdsOf(item.legacyId).find((id) => idsInFile.has(id)) ?? null,
  }))
  const meanings = await findMeanings(named, items)
  /** The ids in the file by those in the shop: of two entries that mean one article only the first does. */
  const recognised = new Map<string, string>()
  const unclear = new Set<Entry>()
  for (const [index, { entry, legacyId }] of named.entries()) {
    const meaning = meanings[index]!
    if (meaning.kind === 'unclear') unclear.add(entry)
    if (meaning.kind !== 'known' || meaning.by === 'id' || recognised.has(meaning.item.id)) continue
    recognised.set(meaning.item.id, legacyId)
  }
  const ids = sql`(${selectIds([...recognised.keys()])})`
  const withIds = <Row extends Producto | Servicio>(rows: Row[]) =>
    rows.map((row) => ({
      ...row,
      legacy_id: [...legacyIdsOf(row.legacy_id), recognised.get(row.id)!].join('\n'),
    }))
  const ownProducts = withIds(await tx.select().from(productos).where(inArray(productos.id, ids)))
  const ownServices = withIds(await tx.select().from(servicios).where(inArray(servicios.id, ids)))
  await tx.upsert(productos, ownProducts)
  await tx.upsert(servicios, ownServices)
  for (const [id, row] of byLegacyId(ownProducts)) products.set(id, row)
  for (const [id, row] of byLegacyId(ownServices)) services.set(id, row)
  return unclear
}

/** Gives services the prices that a file has for them. */
export async function updateServices(tx: Tx, entries: readonly Entry[], services: Map<string, Servicio>) {
  const changed = entries.flatMap((entry) => {
    const service = services.get(textOf(entry.id) ?? '')
    const { precioPublico } = statedBy(entry)
    return service && precioPublico && precioPublico !== service.precioPublico
      ? { ...service, precioPublico }
      : []
  })
  await tx.upsert(servicios, changed)
}

function price(...values: unknown[]): number | undefined {
  const amount = firstNumber(...values)
  return amount === undefined || amount < 0 ? undefined : roundMoney(amount)
}

/** A picture in a folder of another device can't be opened here, and the cloud takes no record beyond a megabyte. */
const isPicture = (address: string) =>
  /^(https?:|data:image\/)/i.test(address) && address.length < LONGEST_PICTURE

/** How many pieces an entry has; undefined where it says nothing. */
export const stockOf = ({ stock, quantity }: Entry) => firstNumber(stock, quantity)

/** The columns of a product as an entry has them; undefined where it says nothing. */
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

const createProduct = (run: ImportRun, legacyId: string, entry: Entry): Producto => ({
  ...newRecord(run.ownerId, run.now),
  id: madeOf(run, legacyId, entry),
  legacy_id: legacyId,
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
  unidoEn: null,
  unidoCon: null,
})

/**
 * Creates the products of a file, or brings them up to date, and enters them in `products`. Gives the stock that the file has
 * for them. Of those that were `touched` the shop knows the cost better than the file, but takes one where it has none.
 */
export async function importProducts(
  tx: Tx,
  run: ImportRun,
  entries: readonly Entry[],
  products: Map<string, Producto>,
  touched: Touched,
): Promise<StockLine[]> {
  const known = new Set([...products.values()].map(({ id }) => id))
  const written = new Set(known)
  /** The stock by product id. Of two entries with one id the last counts. */
  const stock = new Map<string, StockLine>()
  for (const [portion] of portionsOf(entries)) {
    const changed = new Map<string, Producto>()
    const changes: { before: Producto; after: Producto }[] = []
    for (const entry of portion) {
      const legacyId = textOf(entry.id)
      if (!legacyId) continue
      const before = products.get(legacyId) ?? createProduct(run, legacyId, entry)
      const isNew = !known.has(before.id)
      const takesCost = !touched.anywhere.has(before.id) || !before.precioCompraPromedio
      const { precioCompraPromedio, nombre, ...stated } = statedBy(entry)
      const news = differences(before, {
        ...stated,
        ...(takesCost && { precioCompraPromedio }),
        // The scanner must go on finding what stands on the shelf.
        codigoBarras: before.codigoBarras || stated.codigoBarras,
        // A variant is called after its product.
        ...(!before.parentId && { nombre }),
      })
      const isChanged = isNew || Object.keys(news).length > 0
      const product = isChanged ? { ...before, ...withTypedCost(news, run.now) } : before
      for (const id of legacyIdsOf(product.legacy_id)) products.set(id, product)
      if (isChanged) changed.set(product.id, product)
      if (isChanged && !isNew) changes.push({ before, after: product })
      const cantidad = stockOf(entry) ?? (isNew ? 0 : undefined)
      if (cantidad === undefined || product.isDeleted) continue
      stock.set(product.id, {
        productoId: product.id,
        cantidad,
        precioUnitario: product.precioCompraPromedio ?? 0,
        movidoEn: isNew ? run.now : undefined,
      })
    }
    const followVariants = await readParentsInStep(
      tx,
      changes.map(({ after }) => after),
    )
    const rows = groupBy(changed.values(), ({ id }) => written.has(id))
    await tx.insertOnce(productos, ...(rows.get(false) ?? []))
    await tx.upsert(productos, rows.get(true) ?? [])
    await followPrices(tx, changes, () => [...products.values()].map(({ id }) => id), run.now)
    await followVariants()
    for (const id of changed.keys()) written.add(id)
  }
  return [...stock.values()]
}
