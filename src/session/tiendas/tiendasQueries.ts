import { and, eq } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { alive } from '../../database/conditions'
import { type Tienda, tiendas } from '../../database/tables'
import { allowedStores } from '../business/useActiveStore'
import { useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'

const NONE: Tienda[] = []

/** The stores that the signed-in user may enter, oldest first. Undefined until they are read. */
export function useAllowedStores(): Tienda[] | undefined {
  const user = useAuthStore((state) => state.user)
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const { data, error } = useLive(ownerId ? allowedStores(ownerId, user) : undefined)
  return data ?? (error || !ownerId ? NONE : undefined)
}

export const queryTienda = (id: string) =>
  db
    .select()
    .from(tiendas)
    .where(and(eq(tiendas.id, id), alive(tiendas)))
