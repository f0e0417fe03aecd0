import type { Ubicacion } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'

type Place = Pick<Ubicacion, 'id' | 'nombre' | 'parentId'>

/**
 * The storage locations of a store as a tree. Its places keep their order. Parents may be missing, and two devices can
 * have put two places into each other: no walk goes on for ever.
 */
export function locationTree<T extends Place>(places: readonly T[]) {
  const byId = new Map(places.map((place) => [place.id, place]))
  // A place whose parent was deleted on another device lies at the root: otherwise nobody would find it.
  const inside = groupBy(places, ({ parentId }) => byId.get(parentId ?? '')?.id ?? null)

  /** The places that one lies in, outermost first, and itself. */
  function trail(id: string | null | undefined): T[] {
    const found: T[] = []
    for (
      let place = byId.get(id ?? '');
      place && !found.includes(place);
      place = byId.get(place.parentId ?? '')
    ) {
      found.unshift(place)
    }
    return found
  }

  /** A place and all that lies in it. */
  function subtree(id: string): T[] {
    const found = new Set(byId.has(id) ? [byId.get(id)!] : [])
    for (const place of found) for (const child of inside.get(place.id) ?? []) found.add(child)
    return [...found]
  }

  return {
    find: (id: string | null | undefined) => byId.get(id ?? ''),
    /** What lies directly in a place, or at the root. */
    children: (id: string | null) => inside.get(id) ?? [],
    trail,
    /** "Bodega > Estante 1" */
    path: (id: string | null | undefined) =>
      trail(id)
        .map(({ nombre }) => nombre)
        .join(' > '),
    subtree,
  }
}

export type LocationTree = ReturnType<typeof locationTree<Ubicacion>>
