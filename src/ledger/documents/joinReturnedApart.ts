import { sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { roundQuantity } from '../../lib/quantities'
import { readChangedTwice } from './changedTwice'
import { documentTotals } from './documentTotals'
import { readStored } from './readDocument'
import { isSetApartFrom } from './returnedApart'
import { readReturned } from './returnedGoods'
import { updateDocument } from './updateDocument'

/**
 * Counts the pieces of a line once where one phone has corrected its price, and so set the returned ones apart, while the other
 * phone changed how many were sold: that one still counts them on the old line.
 */
export async function joinReturnedApart(tx: Tx): Promise<void> {
  const hasApart = sql`movimientos.is_deleted = 0 and exists (select 1 from movimiento_productos l
    where l.movimiento_id = movimientos.id and l.id like '%-devuelto-%' and l.is_deleted = 0)`
  for (const { documento, versions } of await readChangedTwice(tx, hasApart)) {
    const [before, here, there] = [versions.before, versions.here, versions.there].map(
      (version) => version.unidadesTotales,
    )
    // Where both have changed the number of pieces, what was sent last stands, as anywhere else.
    if (here !== before && there !== before) continue
    const { lines } = (await readStored(tx, documento.id))!
    const { tipoMovimiento, unidadesTotales } = documento
    const more = roundQuantity(documentTotals({ tipoMovimiento, lines }).unidadesTotales - unidadesTotales)
    const apart = lines.find(
      ({ id, cantidad }) => cantidad >= Math.abs(more) && lines.some((line) => isSetApartFrom(id, line)),
    )
    const sold = apart && lines.find((line) => isSetApartFrom(apart.id, line))
    if (!more || !sold) continue
    const returned = (await readReturned(tx, [sold.id])).get(sold.id)!.returned
    const cantidad = Math.max(returned, roundQuantity(sold.cantidad - more))
    await updateDocument(tx, documento.id, { lines: [{ ...sold, cantidad }], audit: null })
  }
}
