import type { Ubicacion } from '../database/tables'
import { groupBy } from '../lib/groupBy'
import { newId } from '../lib/ids'
import { normalizeString } from '../lib/text'

type Place = Pick<Ubicacion, 'id' | 'nombre' | 'parentId'>

/** "Bodega / Estante 2 > Nivel A" has three steps; a comma parts them too. */
const stepsOf = (path: string) =>
  path
    .split(/[/,>]/)
    .map((step) => step.trim())
    .filter(Boolean)

const keyOf = (parentKey: string, nombre: string) => `${parentKey} > ${normalizeString(nombre)}`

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

/** Finds the storage locations that a file names by their paths, and says which are missing. */
export function findPlaces(existing: readonly Place[], paths: Iterable<string>) {
  const ids = indexPlaces(existing)
  const missing: Place[] = []
  const placeIds = new Map<string, string>()
  for (const path of new Set(paths)) {
    let parentId: string | null = null
    let key = ''
    for (const nombre of stepsOf(path)) {
      key = keyOf(key, nombre)
      const id: string = ids.get(key) ?? newId()
      if (!ids.has(key)) missing.push({ id, nombre, parentId })
      ids.set(key, id)
      parentId = id
    }
    if (parentId) placeIds.set(path, parentId)
  }
  /** `placeIds` has the last location of each path. */
  return { placeIds, missing }
}
