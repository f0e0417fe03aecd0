import { Problem } from '../../lib/problems'
import { useActiveStore } from './useActiveStore'
import { type Account, useAuthStore } from './useAuthStore'
import { useDatabaseSelectionStore } from './useDatabaseSelectionStore'

/**
 * The owner whose business is open. Every record carries his id, whoever makes it: one with anybody else's is never
 * sent, and no list finds it. Fails with a text for the user.
 */
export function openBusiness(): string {
  const { selectedOwnerId } = useDatabaseSelectionStore.getState()
  if (!selectedOwnerId) throw new Problem('Elige un negocio para continuar.')
  return selectedOwnerId
}

export interface Workplace {
  ownerId: string
  tiendaId: string
  user: Account
}

/**
 * Who is at work, in which store of whose business. Services ask before they write; it fails with a text for the user.
 * @public
 */
export function workplace(): Workplace {
  const ownerId = openBusiness()
  const { user } = useAuthStore.getState()
  const { activeStoreId, ownerId: storeOwnerId } = useActiveStore.getState()
  if (!user) throw new Problem('Inicia sesión para continuar.')
  // After another business was opened its store is settled in a moment.
  if (!activeStoreId || storeOwnerId !== ownerId) throw new Problem('Selecciona una tienda para continuar.')
  return { ownerId, tiendaId: activeStoreId, user }
}

/** The same for pages, always up to date. Missing while there is none; inside of `<Allowed inStore>` there is one. */
export function useWorkplace(): Workplace | undefined {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const user = useAuthStore((state) => state.user)
  const { activeStoreId: tiendaId, ownerId: storeOwnerId } = useActiveStore()
  return ownerId && user && tiendaId && storeOwnerId === ownerId ? { ownerId, tiendaId, user } : undefined
}
