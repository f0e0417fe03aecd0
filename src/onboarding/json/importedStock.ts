import { sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { isCount, stockChange } from '../../database/stock/stockLines'
import { DocumentType, UNLIMITED_STOCK } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import type { StockLine } from '../excel/stockLines'
import { readPastStock } from '../readPastStock'
import { saveImportedStock } from '../saveImportedStock'
import type { ImportRun } from './importedProducts'

/** The `legacy_id` of all stock checks that an import makes. It tells them from those of people. */
export const MARK = 'importacion'

/** The products of which the shop knows more than a file can. */
export interface Touched {
  /** Their stock in the store of the run is the shop's own. */
  here: ReadonlySet<string>
  /**
   * The stock of those that the store of the run has sold, and never counted, bought or received: 0 or below. They are on its shelf
   * as the file says, less these sales, which the other app doesn't know.
   */
  soldHere: ReadonlyMap<string, number>
  /** What they cost is the shop's own: something has happened to them in one of its stores. */
  anywhere: ReadonlySet<string>
}

/**
 * The products that were sold, bought or counted in this shop since an import has counted them. Somebody who corrects the check
 * of an import has counted, too. Kits, and products with sizes, have the stock of what they consist of.
 */
export async function readTouched(tx: Tx, { tiendaId }: ImportRun, productoIds: string[]): Promise<Touched> {
  const touched = await tx.values<[productoId: string, tiendaId: string, sold: number | null]>(sql`
    with line as materialized (
      select l.producto_id, m.tienda_id, m.fecha,
        iif(l.movido_en = 0, 0, max(m.fecha, l.created_at, ifnull(l.movido_en, 0))) as moved_at,
        ifnull(m.legacy_id, '') in ('', ${MARK}) as is_own,
        m.legacy_id is ${MARK} and m.fecha_edicion is null as is_import,
        ${stockChange} as change,
        ${isCount} and l.movido_en is not 0 as is_counted,
        ${stockChange} > 0 and m.tipo_movimiento <> ${DocumentType.devolucion} as is_received
      from (${selectIds(productoIds)}) asked
      cross join movimiento_productos l on l.producto_id = asked.value and l.is_deleted = 0
      cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0)
    select producto_id, tienda_id,
        iif(max(is_own and (is_counted or is_received)), null, sum(iif(is_own, change, 0)))
      from line group by 1, 2
      having max(iif(is_own and not is_import, moved_at, 0)) > max(iif(is_import, fecha, 0))
    union select value, ${tiendaId}, null from (${selectIds(productoIds)}) asked
      where exists (select 1 from productos v where v.parent_id = value)
        or exists (select 1 from productos p where p.id = value and p.is_kit)`)
  const inStore = touched.filter(([, store]) => store === tiendaId)
  const here = new Set(inStore.flatMap(([id, , sold]) => (sold === null ? id : [])))
  return {
    here,
    soldHere: new Map(inStore.flatMap(([id, , sold]) => (sold === null || here.has(id) ? [] : [[id, sold]]))),
    anywhere: new Set(touched.map(([id]) => id)),
  }
}

/**
 * The store where the pieces of a file are already, if any: it has just as many by the newest import of each. That of the run
 * comes first. What it knows better isn't compared.
 */
export async function findStoreOfPieces(
  tx: Tx,
  { tiendaId }: ImportRun,
  stated: readonly StockLine[],
  { here }: Touched,
): Promise<string | undefined> {
  const pieces = stated.flatMap(({ productoId, cantidad }) =>
    cantidad && !here.has(productoId) ? [[productoId, cantidad]] : [],
  )
  // SQLite takes all columns of a group from the row with the greatest date.
  const [store] = await tx.values<[tiendaId: string]>(sql`
    with counted as (
      select m.tienda_id, l.cantidad, asked.value->>1 as stated, max(m.fecha)
      from json_each(${JSON.stringify(pieces)}) asked
      cross join movimiento_productos l on l.producto_id = asked.value->>0 and l.is_deleted = 0
      cross join movimientos m on m.id = l.movimiento_id and m.is_deleted = 0 and m.legacy_id = ${MARK}
      where m.tienda_id in (select id from tiendas where is_deleted = 0)
      group by m.tienda_id, l.producto_id)
    select tienda_id from counted where cantidad = stated group by 1 having count(*) = ${pieces.length}
    order by tienda_id = ${tiendaId} desc limit 1`)
  return store?.[0]
}

interface WantedStock {
  /** What the file says. */
  stated: readonly StockLine[]
  /** What the shop had before: old sales of another app must not change it. */
  kept: readonly StockLine[]
  /** The products that the shop had before. */
  known: ReadonlySet<string>
  touched: Touched
}

/** Writes stock checks for all products that don't have the stock that they should once the documents are imported. */
export async function saveStock(
  tx: Tx,
  { ownerId, tiendaId, now }: ImportRun,
  { stated, kept, known, touched }: WantedStock,
) {
  const taken = stated.flatMap((line) =>
    touched.here.has(line.productoId)
      ? []
      : { ...line, cantidad: line.cantidad + (touched.soldHere.get(line.productoId) ?? 0) },
  )
  const wanted = new Map([...kept, ...taken].map((line) => [line.productoId, line]))
  const stock = await readPastStock(
    tx,
    { tiendaId, until: now },
    [...wanted.keys()].filter((id) => known.has(id)),
  )
  const wrong = [...wanted.values()].filter(({ productoId, cantidad }) => {
    const current = stock.get(productoId)
    return current === undefined || (current !== cantidad && current < UNLIMITED_STOCK)
  })
  // What the shop has counted itself isn't marked as imported: the next import would take that stock for its own.
  const knowsBetter = ({ productoId }: StockLine) =>
    touched.here.has(productoId) || touched.soldHere.has(productoId)
  for (const [isOwn, lines] of groupBy(wrong, knowsBetter)) {
    await saveImportedStock(tx, {
      ownerId,
      source: 'importado',
      tiendaId,
      fecha: now,
      comentarios: isOwn
        ? 'Stock conservado durante la importación de datos.'
        : 'Stock inicial registrado durante la importación de datos.',
      legacy_id: isOwn ? null : MARK,
      lines,
    })
  }
}
