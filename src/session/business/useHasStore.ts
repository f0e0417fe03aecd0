import { and, eq, isNotNull, sql } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { dataSet } from '../../database/cloud/dataSet'
import { allowedStores } from './useActiveStore'
import { type Account, useAuthStore } from './useAuthStore'
import { useDatabaseSelectionStore } from './useDatabaseSelectionStore'

/** Gives no row while the records of the business aren't all on this device. */
const queryHasStore = (ownerId: string, user: Account) =>
  db
    .select({ hasStore: sql`exists ${allowedStores(ownerId, user)}`.mapWith(Boolean) })
    .from(dataSet)
    .where(and(eq(dataSet.ownerId, ownerId), isNotNull(dataSet.pulledAt)))

/** Whether the user has a store in the open business. `hasStore` is missing until that is certain. */
export function useHasStore() {
  const user = useAuthStore((state) => state.user)
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const read = useLive(ownerId && user ? queryHasStore(ownerId, user) : undefined)
  return { ...read, hasStore: read.data?.[0]?.hasStore }
}
