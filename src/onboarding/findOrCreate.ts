import type { Tx } from '../database'
import { ownedBy, sameEverywhere } from '../database/conditions'
import { newRecord } from '../database/newRecord'
import type { Categoria, categorias, marcas, tiposArticulo } from '../database/tables'

/**
 * The ids of an owner's categories, subcategories or brands, by name; those that he lacks are created. Names of the same
 * `formOf` are one: without it, only equal ones.
 */
export async function findOrCreate(
  tx: Tx,
  table: typeof categorias | typeof tiposArticulo | typeof marcas,
  userId: string,
  names: Iterable<string>,
  formOf = (name: string) => name,
): Promise<Map<string, string>> {
  // The three have the same columns.
  const named = table as typeof categorias
  const existing = await tx
    .select({ id: named.id, nombre: named.nombre })
    .from(named)
    .where(ownedBy(named, userId))
    .orderBy(sameEverywhere(named))
  // Of two with one name the first stays.
  const ids = new Map(existing.reverse().map(({ id, nombre }) => [formOf(nombre), id]))
  const created: Categoria[] = []
  for (const name of names) {
    if (!name || ids.has(formOf(name))) continue
    const record = { ...newRecord(userId), nombre: name }
    created.push(record)
    ids.set(formOf(name), record.id)
  }
  await tx.upsert(named, created)
  return ids
}
