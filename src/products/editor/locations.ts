import AsyncStorage from '@react-native-async-storage/async-storage'
import { useMemo } from 'react'
import { useLive, write } from '../../database'
import type { Ubicacion } from '../../database/tables'
import { findOrCreatePlaces, toInternalPath } from '../../inventory/ubicaciones/findOrCreatePlaces'
import { type LocationTree, locationTree } from '../../inventory/ubicaciones/locationTree'
import { queryUbicaciones } from '../../inventory/ubicaciones/ubicacionesService'
import { Problem } from '../../lib/problems'
import { searchable } from '../../lib/text'
import { useWorkplace, workplaceIn } from '../../session/business/workplace'
import type { LocationRow } from './itemForm'

/** "Bodega > Estante 1", as it is shown: "Bodega / Estante 1" */
export const toDisplayPath = (path: string) => path.replaceAll(' > ', ' / ')

/** The storage locations of the active store; missing until they are read. */
export function useLocations(): { all?: readonly Ubicacion[]; tree: LocationTree } {
  const place = useWorkplace()
  const { data } = useLive(place && queryUbicaciones(place.ownerId, place.tiendaId))
  return useMemo(() => ({ all: data, tree: locationTree(data ?? []) }), [data])
}

const plain = (path: string) => searchable(toInternalPath(path))

/** Which locations a typed path may mean, and whether it names a new one. */
export function matchLocations(
  typed: string,
  { all, tree }: ReturnType<typeof useLocations>,
  linked: readonly LocationRow[],
) {
  const query = plain(typed)
  // What isn't read yet may have it.
  if (!query || !all) return { found: [], isNew: false }
  const paths = all.map(({ id }) => ({ id, path: tree.path(id) }))
  return {
    found: paths
      .filter(({ id, path }) => plain(path).includes(query) && !linked.some((row) => row.id === id))
      .slice(0, 5),
    isNew: !paths.some(({ path }) => plain(path) === query),
  }
}

/** Makes what a path lacks, from the store's root on, and gives the id of its last location. */
export async function createLocationHierarchy(path: string, openedInTiendaId?: string): Promise<string> {
  const place = await workplaceIn(openedInTiendaId)
  const ids = await write('createLocationHierarchy', (tx) => findOrCreatePlaces(tx, place, [path]))
  const id = ids.get(path)
  if (!id) throw new Problem('La ruta está vacía')
  return id
}

const LAST_PARENT = 'last_used_location_parent_id'

/** The level of the tree from which a location was chosen last, on this device; null for the root. */
export async function loadLastUsedParent(): Promise<string | null> {
  const stored = await AsyncStorage.getItem(LAST_PARENT).catch(() => null)
  return stored === 'null' ? null : stored
}

export const saveLastUsedParent = (id: string | null) =>
  AsyncStorage.setItem(LAST_PARENT, id ?? 'null').catch((error) =>
    console.warn('Error saving last used location parent id:', error),
  )
