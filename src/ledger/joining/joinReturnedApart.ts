import { sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { roundQuantity } from '../../lib/quantities'
import { documentTotals } from '../documents/documentTotals'
import { readDocument } from '../documents/readDocument'
import { isApart, isSetApartFrom } from '../documents/returnedApart'
import { readReturned } from '../documents/returnedGoods'
import { updateDocument } from '../documents/updateDocument'
import { readChangedTwice } from './changedTwice'

// Olga has bought three mugs at 30.00, and brought one back. Ana corrects the price of the two others to 20.00: the
// returned mug gets a line of its own then, at 30.00. Beto, who hasn't heard of that, sells Olga one more, and writes a
// four on the old line. With the returned one that makes five mugs, and there were four.

/**
 * Counts the returned pieces of a line once, where one phone has put them on a line of their own while the other one
 * changed how many were sold.
 */
export async function joinReturnedApart(tx: Tx): Promise<void> {
  const hasApart = sql`movimientos.is_deleted = 0 and exists (select 1
    from movimiento_productos sold cross join movimiento_productos apart on ${isApart}
    where sold.movimiento_id = movimientos.id and apart.is_deleted = 0)`
  for (const { documento, versions } of await readChangedTwice(tx, hasApart)) {
    const { before, here, there } = versions
    const isChangedIn = (version: typeof before) => version.unidadesTotales !== before.unidadesTotales
    // Where both have changed the number of pieces, what was sent last stands, as anywhere else.
    if (isChangedIn(here) && isChangedIn(there)) continue
    const loaded = (await readDocument(tx, documento.id))!
    const { lines } = loaded
    const { tipoMovimiento, unidadesTotales } = documento
    const more = roundQuantity(documentTotals({ tipoMovimiento, lines }).unidadesTotales - unidadesTotales)
    const allApart = lines.filter(({ id }) => lines.some((line) => isSetApartFrom(id, line)))
    // Where neither has changed the number of pieces, that of an old sale may never have been the sum of its lines.
    const isKnown = isChangedIn(here) || isChangedIn(there)
    const apart =
      allApart.find(({ cantidad }) => cantidad >= Math.abs(more)) ?? (isKnown ? allApart[0] : undefined)
    const sold = apart && lines.find((line) => isSetApartFrom(apart.id, line))
    if (!more || !sold) continue
    const returned = (await readReturned(tx, [sold.id])).get(sold.id)!.returned
    const cantidad = Math.max(returned, roundQuantity(sold.cantidad - more))
    await updateDocument(tx, documento.id, {
      loaded,
      lines: lines
        .map((line) => (line === sold ? { ...line, cantidad } : line))
        .filter((line) => line.cantidad),
      audit: null,
    })
  }
}
