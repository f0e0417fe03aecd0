import { inArray, sql } from 'drizzle-orm'
import { db } from '../../database'
import { computeStock } from '../../database/stock'
import { listed } from '../../database/stockRule'
import { tiendas, UNLIMITED_STOCK, variantSummary } from '../../database/tables'
import { roundQuantity } from '../../lib/quantities'
import { hasVariants, type ItemForm } from './itemForm'
import type { LoadedItem } from './loadItem'
import { removedVariants } from './saveVariants'

/**
 * What would no longer be counted if the form were saved, in any store: "Rojo / M: 4 en Centro". A product that gets
 * variants has no stock of its own any more, and variants that go take theirs along, unless the product gets it.
 */
export async function findLostStock(loaded: LoadedItem | undefined, form: ItemForm): Promise<string[]> {
  if (!loaded || !hasVariants(form) || form.isStockIlimitado) return []
  const names = new Map(loaded.form.variants.map(({ id, attributes }) => [id!, variantSummary(attributes)]))
  const lost = hasVariants(loaded.form) ? removedVariants(loaded, form) : [loaded.item.id]
  if (!lost.length) return []
  const rows = (await computeStock({ productos: listed(lost) })).filter(
    ({ stock }) => stock > 0 && stock < UNLIMITED_STOCK,
  )
  // Whoever counted as many new variants has only spread them.
  const spread = form.variants.reduce((sum, { id, stockInicial = 0 }) => (id ? sum : sum + stockInicial), 0)
  const here = rows.reduce((sum, row) => (row.tiendaId === loaded.tiendaId ? sum + row.stock : sum), 0)
  const gone =
    spread < roundQuantity(here) ? rows : rows.filter(({ tiendaId }) => tiendaId !== loaded.tiendaId)
  const stores = new Map(
    (
      await db
        .select({ id: tiendas.id, nombre: tiendas.nombre })
        .from(tiendas)
        .where(inArray(tiendas.id, sql`(${listed(gone.map(({ tiendaId }) => tiendaId))})`))
    ).map(({ id, nombre }) => [id, nombre]),
  )
  return gone.map(
    ({ productoId, tiendaId, stock }) =>
      `${names.get(productoId) || loaded.item.nombre}: ${stock} en ${stores.get(tiendaId)}`,
  )
}
