import { desc, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { newRecord } from '../../database/newRecord'
import { type Producto, productos } from '../../database/tables'
import { differences } from '../../lib/differences'
import { roundMoney } from '../../lib/money'
import { portionsOf } from '../portions'
import { type Entry, firstNumber, textOf } from './entries'
import type { StoreLine } from './importedStock'

export interface ImportRun {
  ownerId: string
  /** What the file brings for the first time goes to this store. */
  tiendaId: string
  /** One time for all of it. */
  now: number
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

function price(...values: unknown[]): number | undefined {
  const amount = firstNumber(...values)
  return amount === undefined || amount < 0 ? undefined : roundMoney(amount)
}

/** What an entry says. What it doesn't mention is missing, and stays as it is. */
function statedBy(entry: Entry) {
  const image = textOf(entry.image)
  return {
    nombre: textOf(entry.name),
    // A picture in a folder of another device can't be opened here.
    imagenUrl: image && /^(https?:|data:image\/)/i.test(image) ? image : undefined,
    precioCompraPromedio: price(entry.purchasePrice, entry.cost),
    precioPublico: price(entry.retailPrice, entry.price),
    precioMayorista: price(entry.wholesalePrice),
    codigoBarras: textOf(Array.isArray(entry.barcodes) ? entry.barcodes[0] : undefined),
  }
}

const createProduct = ({ ownerId, now }: ImportRun, legacy_id: string): Producto => ({
  ...newRecord(ownerId, now),
  ...{
    legacy_id,
    nombre: legacy_id,
    precioPublico: 0,
    precioCompraPromedio: 0,
    categoriaId: '',
    isKit: false,
  },
  ...{ descripcion: null, codigoBarras: null, precioMayorista: null, imagenLocalUri: null, imagenUrl: null },
  ...{ tipoArticuloId: null, marcaId: null, proveedorId: null, attributesSummary: null, ubicacionId: null },
  parentId: null,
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
  /** By product: of two entries with one id the last counts. */
  const stock = new Map<string, StoreLine>()
  for (const [portion] of portionsOf(entries)) {
    const changed = new Map<string, Producto>()
    for (const entry of portion) {
      const legacyId = textOf(entry.id)
      if (!legacyId) continue
      const before = products.get(legacyId) ?? createProduct(run, legacyId)
      const isNew = !known.has(before.id)
      const tiendaId = isNew ? run.tiendaId : untouched.get(before.id)
      const { precioCompraPromedio, ...stated } = statedBy(entry)
      const news = differences(before, { ...stated, ...(tiendaId && { precioCompraPromedio }) })
      const isChanged = isNew || Object.keys(news).length > 0
      const product = isChanged ? { ...before, ...news, lastModifiedAt: run.now } : before
      products.set(legacyId, product)
      if (isChanged) changed.set(product.id, product)
      const cantidad = firstNumber(entry.stock, entry.quantity) ?? (isNew ? 0 : undefined)
      if (!tiendaId || cantidad === undefined || product.isDeleted) continue
      const precioUnitario = product.precioCompraPromedio ?? 0
      stock.set(product.id, { tiendaId, productoId: product.id, cantidad, precioUnitario })
    }
    await tx.upsert(productos, [...changed.values()])
  }
  return [...stock.values()]
}
