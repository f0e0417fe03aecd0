import { and, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { DocumentType, tiendas } from '../../database/tables'
import { countTotals } from '../../ledger/documents/countTotals'
import { createDocument } from '../../ledger/documents/createDocument'
import { groupBy } from '../../lib/groupBy'
import { Problem } from '../../lib/problems'

/** How many of a product a store has from now on. */
export interface StockCount {
  productoId: string
  tiendaId: string
  cantidad: number
  /** The stock that was there before: the document's totals tell the difference. */
  before: number
  precioUnitario: number
}

/** Saves counts as stock checks, one for each store. */
export async function saveCounts(tx: Tx, comentarios: string, counts: readonly StockCount[]): Promise<void> {
  if (!counts.length) return
  const byStore = groupBy(counts, ({ tiendaId }) => tiendaId)
  const ids = [...byStore.keys()]
  const open = await tx.$count(tiendas, and(inArray(tiendas.id, sql`(${selectIds(ids)})`), alive(tiendas)))
  if (open < ids.length) throw new Problem('La sucursal de este stock ya no existe.')
  for (const [tiendaId, lines] of byStore) {
    await createDocument(tx, {
      tipoMovimiento: DocumentType.comprobacion,
      tiendaId,
      comentarios,
      lines,
      ...countTotals(lines),
      audit: null,
    })
  }
}
