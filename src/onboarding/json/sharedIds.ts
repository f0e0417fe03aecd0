import { and, eq, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { gastos, movimientos, tiendas } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { mapInSlices } from '../../lib/slices'
import { barcodeOf as comparableCode } from '../barcodes'
import { isPrinted, isSimilar } from '../meaning/fileFacts'
import { barcodeOf, dateAndSum, type Entry, entriesIn, textOf } from './entries'
import { type ImportedItems, type ImportRun, importedId, madeOf } from './importedProducts'
import { MARK } from './importedStock'
import type { ImportData } from './importFile'

// Ana had another app in the store Centro, Beto in Norte, each on a phone that has counted from 1. Article 1 is a coffee in her
// file and a hammer in his, and both have a sale 1. In the shop Beto's are article "norte 1" and sale "norte 1".
//
// Carla's phone in Sur began with a copy of Ana's goods. Since then both have got an article 9: Ana a whisky, Carla a milk. In the
// shop the milk is known by its barcode, as are goods that have no id.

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
  const prefixes = [...new Set([own, '', ...stores.map(({ id }) => `${id} `)])]
  const { prefix, likenesses } = await findPrefix(tx, run, data.products, items, prefixes)
  const others = new Map(
    data.products.flatMap((entry, index) =>
      likenesses[index] === 'other' ? [[textOf(entry.id), `#${barcodeOf(entry)}`]] : [],
    ),
  )
  const ofArticle = (id: unknown) => others.get(textOf(id)) ?? prefix + (textOf(id) ?? '')

  const renamed = async (
    table: typeof movimientos | typeof gastos,
    kind: 'documento' | 'gasto',
    entries: readonly Entry[],
  ) => {
    const stored = await readStored(tx, table)
    return mapInSlices(entries, (entry): Entry => {
      const id = textOf(entry.id) ?? ''
      const [date, sum] = dateAndSum(entry)
      const known = prefixes.find((some) =>
        stored.get(some + id)?.some((row) => row.id === importedId(run, kind, some + id, date, sum)),
      )
      // One of its own store may have been corrected in the other app since. Else another one has its number.
      const isTaken = stored
        .get(prefix + id)
        ?.every((row) => row.tiendaId !== run.tiendaId || (row.fecha !== date && row.sum !== sum))
      return {
        ...entry,
        id: (known ?? (isTaken ? own : prefix)) + id,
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

/** What an entry means, compared with the article that has its id in the shop: missing where none has. */
type Likeness = 'same' | 'other' | 'unclear' | undefined

function compare(
  run: ImportRun,
  entry: Entry,
  legacyId: string,
  { products, services }: ImportedItems,
): Likeness {
  const item = products.get(legacyId) ?? services.get(legacyId)
  if (!item) return undefined
  const name = textOf(entry.name)
  if (!name || isSimilar(name, item.nombre)) return 'same'
  const [code, known] = [comparableCode({ codigoBarras: barcodeOf(entry) }), comparableCode(item)]
  if (isPrinted(code) && isPrinted(known)) return code === known ? 'same' : 'other'
  // Somebody has renamed it in the shop, or else in the other app, or it is another phone's article.
  return item.id === madeOf(run, legacyId, entry) ? 'same' : 'unclear'
}

/**
 * What stands before the ids of a file in the shop: that with which most of those that are known there mean the goods of the file,
 * or else one that is free. Gives what each entry means with it, too.
 */
async function findPrefix(
  tx: Tx,
  run: ImportRun,
  entries: readonly Entry[],
  items: ImportedItems,
  prefixes: readonly string[],
): Promise<{ prefix: string; likenesses: readonly Likeness[] }> {
  const used: { prefix: string; likenesses: readonly Likeness[]; fit: number }[] = []
  for (const prefix of prefixes) {
    const likenesses = await mapInSlices(entries, (entry) =>
      compare(run, entry, prefix + (textOf(entry.id) ?? ''), items),
    )
    const count = likenesses.filter(Boolean).length
    const same = likenesses.filter((likeness) => likeness === 'same').length
    if (count) used.push({ prefix, likenesses, fit: same - (count - same) })
  }
  if (!used.length) return { prefix: '', likenesses: [] }
  const best = used.reduce((one, next) => (next.fit > one.fit ? next : one))
  const hadFile = await tx.$count(
    movimientos,
    and(eq(movimientos.tiendaId, run.tiendaId), eq(movimientos.legacy_id, MARK)),
  )
  // In a newer file of the store an article may have another name, be it the only one. Where most have, somebody has chosen the
  // wrong store: its goods must not be called as those of another one, and cost as much.
  if (best.fit >= (hadFile ? -1 : 0)) return best
  const free = prefixes.find((prefix) => !used.some((some) => some.prefix === prefix))
  return free === undefined ? best : { prefix: free, likenesses: [] }
}
