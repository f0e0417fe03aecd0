import { and, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { type Ubicacion, ubicaciones } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { deriveId, newId, textInId } from '../../lib/ids'
import { normalizeString } from '../../lib/text'
import { readIdsInUse } from '../idsInUse'

type Place = Pick<Ubicacion, 'id' | 'nombre' | 'parentId'>

/** "Bodega / Estante 2 > Nivel A" has three steps; a comma parts them too. */
const stepsOf = (path: string) =>
  path
    .split(/[/,>]/)
    .map((step) => step.trim())
    .filter(Boolean)

/** A typed path as it is kept: "Bodega > Estante 2 > Nivel A". */
export const toInternalPath = (path: string) => stepsOf(path).join(' > ')

/** The text by which a place is found again. A name is split like a path, since it may hold a "/" of its own: "Estante 1/2". */
const keyOf = (parentKey: string, nombre: string) =>
  [parentKey, ...stepsOf(nombre).map(normalizeString)].join(' > ')

function indexPlaces(existing: readonly Place[]) {
  const known = new Set(existing.map(({ id }) => id))
  const inside = groupBy(existing, ({ parentId }) => (parentId && known.has(parentId) ? parentId : null))
  const ids = new Map<string, string>()
  const enter = (parentId: string | null, parentKey: string) => {
    for (const { id, nombre } of inside.get(parentId) ?? []) {
      const key = keyOf(parentKey, nombre)
      if (!ids.has(key)) ids.set(key, id)
      enter(id, key)
    }
  }
  enter(null, '')
  return ids
}

/** The id of a new place, derived from its name and parent: two phones that both make it, offline, make the same one. */
export const placeId = (
  { ownerId, tiendaId }: { ownerId: string; tiendaId: string | null },
  { parentId, nombre }: Omit<Place, 'id'>,
) => {
  const inside = parentId?.startsWith(`${ownerId}-`)
    ? parentId
    : deriveId(ownerId, 'ubicacion', parentId ?? tiendaId ?? '')
  return deriveId(inside, textInId(normalizeString(nombre)))
}

function findPlaces(
  existing: readonly Place[],
  paths: Iterable<string>,
  idOf: (place: Omit<Place, 'id'>) => string,
  taken: ReadonlySet<string>,
) {
  const ids = indexPlaces(existing)
  const missing: Place[] = []
  /** The last location of each path. */
  const placeIds = new Map<string, string>()
  for (const path of new Set(paths)) {
    const known = ids.get(keyOf('', path))
    if (known) {
      placeIds.set(path, known)
      continue
    }
    let parentId: string | null = null
    let key = ''
    for (const nombre of stepsOf(path)) {
      key = keyOf(key, nombre)
      const derived = idOf({ nombre, parentId })
      // A place that was renamed has kept the id that its old name gives.
      const id: string = ids.get(key) ?? (taken.has(derived) ? newId() : derived)
      if (!ids.has(key)) missing.push({ id, nombre, parentId })
      ids.set(key, id)
      parentId = id
    }
    if (parentId) placeIds.set(path, parentId)
  }
  return { placeIds, missing }
}

/** The ids of a store's storage locations by their paths, as people write them; those that it lacks are created. */
export async function findOrCreatePlaces(
  tx: Tx,
  { ownerId, tiendaId }: { ownerId: string; tiendaId: string },
  paths: Iterable<string>,
): Promise<Map<string, string>> {
  const inStore = and(eq(ubicaciones.tiendaId, tiendaId), alive(ubicaciones))
  const store = { ownerId, tiendaId }
  const existing = await tx.select().from(ubicaciones).where(inStore)
  const taken = new Set(existing.map(({ id }) => id))
  const find = () => findPlaces(existing, paths, (place) => placeId(store, place), taken)
  let found = find()
  // What lies in a place that gets another id gets another as well, and is looked up again.
  for (;;) {
    const named = await readIdsInUse(
      tx,
      found.missing.map(({ id }) => id),
    )
    if (!named.size) break
    for (const id of named) taken.add(id)
    found = find()
  }
  const { placeIds, missing } = found
  for (const place of missing) await tx.insertOnce(ubicaciones, { ...newRecord(ownerId), ...place, tiendaId })
  return placeIds
}
