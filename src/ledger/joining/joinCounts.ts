import { sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { unsent } from '../../database/cloud/unsent'
import { countedAt, isCount } from '../../database/stock/stockLines'
import { movimientoProductos } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { readDocument } from '../documents/readDocument'
import { updateDocument } from '../documents/updateDocument'

// The mugs stand in a stock check, but nobody has counted them yet. Ana does, and so does Beto, who hasn't heard of that: the
// check would name the mugs twice, and whoever corrects the first of the two numbers would change nothing.

/** Lets a stock check have each product once, as it was counted last, where two phones have counted or added it. */
export async function joinCounts(tx: Tx): Promise<void> {
  // Only checks that somebody made hold what was expected. Those of other apps may list a product twice.
  const repeated = await tx.values<[checkId: string, lineId: string]>(sql`
    with changed as (select distinct movimiento_id as id from movimiento_productos
      where id in (${unsent(movimientoProductos)}))
    select movimiento_id, id from (
      select l.movimiento_id, l.id, row_number() over (
        partition by l.movimiento_id, l.producto_id order by ${countedAt} desc, l.id) as place
      from changed cross join movimientos m on m.id = changed.id and ${isCount} and m.is_deleted = 0
      cross join movimiento_productos l on l.movimiento_id = m.id and l.is_deleted = 0 and l.esperado is not null
      where l.producto_id <> '')
    where place > 1`)
  for (const [checkId, rows] of groupBy(repeated, ([checkId]) => checkId)) {
    const loaded = (await readDocument(tx, checkId))!
    const ids = new Set(rows.map(([, lineId]) => lineId))
    const lines = loaded.lines.filter(({ id }) => !ids.has(id))
    await updateDocument(tx, checkId, { loaded, lines, audit: null })
  }
}
