import type { Tx } from '../database'
import { ownedBy, sameEverywhere } from '../database/query/conditions'
import { newRecord } from '../database/records/newRecord'
import { type ClassName, classId, classTables } from '../inventory/clasificacion/classes'
import { readIdsInUse } from '../inventory/idsInUse'
import { newId } from '../lib/ids'
import { normalizeString, searchable } from '../lib/text'
import { portionsOf } from './portions'

/**
 * The ids of an owner's categories, subcategories or brands, by their names in the form that `normalizeString` gives. Creates
 * those that are missing. Lists in capitals often lack the accents: "PAPELERIA" is "Papelería".
 */
export async function findOrCreate(
  tx: Tx,
  name: ClassName,
  userId: string,
  names: Iterable<string>,
): Promise<Map<string, string>> {
  const table = classTables[name]
  const existing = await tx
    .select({ id: table.id, nombre: table.nombre })
    .from(table)
    .where(ownedBy(table, userId))
    .orderBy(sameEverywhere(table))
  const taken = new Set(existing.map(({ id }) => id))
  // Of two with one name the first stays.
  existing.reverse()
  const ids = new Map(existing.map(({ id, nombre }) => [searchable(nombre), id]))
  for (const { id, nombre } of existing) ids.set(normalizeString(nombre), id)
  const findId = (nombre: string) => ids.get(normalizeString(nombre)) ?? ids.get(searchable(nombre))
  const wanted = [...names].filter((nombre) => nombre.trim())
  const missing = wanted.filter((nombre) => !findId(nombre))
  const named = await readIdsInUse(
    tx,
    missing.map((nombre) => classId(userId, name, nombre)),
  )
  const created = []
  for (const nombre of wanted) {
    let id = findId(nombre)
    if (!id) {
      const derived = classId(userId, name, nombre)
      // The one with the derived id may have another name by now, or be deleted while products still refer to it.
      id = taken.has(derived) || named.has(derived) ? newId() : derived
      created.push({ ...newRecord(userId), id, nombre })
      ids.set(searchable(nombre), id)
    }
    ids.set(normalizeString(nombre), id)
  }
  for (const [portion] of portionsOf(created)) await tx.insertOnce(table, ...portion)
  return ids
}
