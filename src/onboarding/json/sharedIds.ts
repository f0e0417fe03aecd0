import { sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { gastos, movimientos, type Producto, type Servicio, tiendas } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { mapInSlices } from '../../lib/slices'
import { barcodeOf as comparableCode } from '../barcodes'
import { isPrinted, isSimilar } from '../meaning/fileFacts'
import { barcodeOf, dateAndSum, type Entry, entriesIn, textOf } from './entries'
import { type ImportedItems, type ImportRun, importedId, madeOf } from './importedProducts'
import { MARK } from './importedStock'
import type { ImportData } from './importFile'

// Ana had another app in the store Centro, Beto in Norte. His phone began with a copy of her goods, or has counted from 1 itself:
// article 9 is a coffee in her file and a hammer in his, and both have a sale 9. In the shop, where Ana's file came first, Beto's
// are article "norte 9" and sale "norte 9".

/**
 * The data of a file with the ids that its articles, sales and expenses have in the shop, or get there: those of the file, unless
 * they stand for something else already.
 */
export async function withSharedIds(
  tx: Tx,
  run: ImportRun,
  data: ImportData,
  items: ImportedItems,
): Promise<ImportData> {
  const own = `${run.tiendaId} `
  const stores = await tx.select({ id: tiendas.id }).from(tiendas)
  // A file that came to another store before may come once more, and be said to be of this one.
  const prefixes = [...new Set(['', own, ...stores.map(({ id }) => `${id} `)])]
  const ofArticle = await findArticles(tx, run, data.products, items, prefixes)

  const renamed = async (
    table: typeof movimientos | typeof gastos,
    kind: 'documento' | 'gasto',
    entries: readonly Entry[],
  ) => {
    const stored = await readStored(tx, table)
    return mapInSlices(entries, (entry): Entry => {
      const id = textOf(entry.id) ?? ''
      const [date, sum] = dateAndSum(entry)
      const known = prefixes.find((prefix) =>
        stored.get(prefix + id)?.some((row) => row.id === importedId(run, kind, prefix + id, date, sum)),
      )
      // One of its own store may have been corrected in the other app since. Else another one has its number.
      const isTaken = stored
        .get(id)
        ?.every((row) => row.tiendaId !== run.tiendaId || (row.fecha !== date && row.sum !== sum))
      return {
        ...entry,
        id: (known ?? (isTaken ? own : '')) + id,
        items: entriesIn(entry.items).map((item) => ({ ...item, productId: ofArticle(item.productId) })),
      }
    })
  }

  return {
    products: data.products.map((entry) => ({ ...entry, id: ofArticle(entry.id) })),
    documents: await renamed(movimientos, 'documento', data.documents),
    bills: await renamed(gastos, 'gasto', data.bills),
  }
}

interface Stored {
  id: string
  tiendaId: string
  fecha: number
  sum: number
}

/** The sales or expenses that came from files, by their ids there. */
async function readStored(tx: Tx, table: typeof movimientos | typeof gastos): Promise<Map<string, Stored[]>> {
  const rows = await tx.values<[legacyId: string, id: string, tiendaId: string, fecha: number, sum: number]>(
    sql`select legacy_id, id, tienda_id, fecha, ${table === gastos ? gastos.importe : movimientos.costoTotal}
      from ${table} where legacy_id <> ''`,
  )
  const stored = rows.map(([legacyId, id, tiendaId, fecha, sum]) => ({ legacyId, id, tiendaId, fecha, sum }))
  return groupBy(stored, ({ legacyId }) => legacyId)
}

/** Gives the id that an article of a file has in the shop, or gets there, by that in the file. */
async function findArticles(
  tx: Tx,
  run: ImportRun,
  entries: readonly Entry[],
  { products, services }: ImportedItems,
  prefixes: readonly string[],
): Promise<(id: unknown) => string> {
  const itemOf = (id: string) => products.get(id) ?? services.get(id)
  const ofOthers = await readProductsOfOthers(tx, run)
  const found = await mapInSlices(entries, (entry) => {
    const ids = prefixes.map((prefix) => prefix + (textOf(entry.id) ?? ''))
    const likenesses = ids.map((id) => {
      const item = itemOf(id)
      return item && compare(run, entry, id, item, ofOthers)
    })
    const idOf = (likeness: (typeof likenesses)[number]) => ids[likenesses.indexOf(likeness)]
    return {
      id: textOf(entry.id),
      same: idOf('same'),
      renamed: idOf('renamed'),
      free: idOf(undefined) ?? '',
      isUnlike: !idOf('same') && likenesses.some(Boolean),
    }
  })
  // One article may have another name now. Where most have, somebody has chosen the wrong store: its coffee must not become the
  // hammer of another one, and cost as much.
  const countOfUnlike = found.filter(({ isUnlike }) => isUnlike).length
  const countOfSame = found.filter(({ same }) => same).length
  const isOfStore = countOfUnlike <= countOfSame + 1
  const shared = new Map(
    found.map(({ id, same, renamed, free }) => [id, same ?? ((isOfStore && renamed) || free)]),
  )
  return (id) => {
    const text = textOf(id) ?? ''
    // An old sale may name what the other app has deleted since.
    const isKnown = (known: string) => {
      const item = itemOf(known)
      return item && !ofOthers.has(item.id)
    }
    return shared.get(text) ?? prefixes.map((prefix) => prefix + text).find(isKnown) ?? ''
  }
}

/** The products that have come with files of other stores. */
async function readProductsOfOthers(tx: Tx, { tiendaId }: ImportRun): Promise<Set<string>> {
  const rows = await tx.values<[productoId: string]>(sql`
    select distinct l.producto_id from movimientos m join movimiento_productos l on l.movimiento_id = m.id
    where m.legacy_id = ${MARK} and m.tienda_id <> ${tiendaId}`)
  return new Set(rows.map(([id]) => id))
}

/** What an entry means, compared with the article that has its id in the shop. */
function compare(
  run: ImportRun,
  entry: Entry,
  legacyId: string,
  item: Producto | Servicio,
  ofOthers: ReadonlySet<string>,
): 'same' | 'renamed' | 'other' {
  const name = textOf(entry.name)
  if (!name || isSimilar(name, item.nombre)) return 'same'
  const [code, known] = [comparableCode({ codigoBarras: barcodeOf(entry) }), comparableCode(item)]
  if (isPrinted(code) && isPrinted(known)) return code === known ? 'same' : 'other'
  // Somebody has renamed it in the shop.
  if (item.id === madeOf(run, legacyId, entry)) return 'same'
  return ofOthers.has(item.id) ? 'other' : 'renamed'
}
