import { eq } from 'drizzle-orm'
import { createContext, useCallback, useContext, useLayoutEffect, useMemo, useState } from 'react'
import { db } from '../../database'
import { tiendas } from '../../database/tables'
import { Problem } from '../../lib/problems'
import { allowedStores, useActiveStore } from './useActiveStore'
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
  // Another business was just opened, and its store isn't loaded yet.
  if (!activeStoreId || storeOwnerId !== ownerId) throw new Problem('Selecciona una tienda para continuar.')
  return { ownerId, tiendaId: activeStoreId, user }
}

/**
 * The same for what was begun in a store: it is saved there or nowhere, whichever is active by now. Fails with a text for
 * the user when that store was closed since, or he may no longer work in it.
 */
export async function workplaceIn(tiendaId: string | undefined): Promise<Workplace> {
  const { user } = useAuthStore.getState()
  if (!user || !tiendaId || tiendaId === useActiveStore.getState().activeStoreId) return workplace()
  const ownerId = openBusiness()
  if ((await allowedStores(ownerId, user)).some(({ id }) => id === tiendaId))
    return { ownerId, tiendaId, user }
  const tienda = await db.select().from(tiendas).where(eq(tiendas.id, tiendaId)).get()
  if (tienda && !tienda.isDeleted && tienda.userId === ownerId) {
    throw new Problem(
      `Ya no trabajas en ${tienda.nombre}, donde empezaste esto: no se guardó. Pide al dueño que te dé acceso otra vez.`,
    )
  }
  const { activeStoreName } = useActiveStore.getState()
  const where = activeStoreName ? ` Hazlo otra vez en ${activeStoreName}.` : ''
  throw new Problem(`No se guardó: la sucursal donde empezaste esto se cerró mientras tanto.${where}`)
}

/**
 * Why the user may not change what was done in a store, if so: he doesn't work there. What was done in a closed store can be
 * changed in all others.
 */
export async function problemOfStore(tiendaId: string): Promise<string | undefined> {
  if ((await allowedStores(openBusiness())).some(({ id }) => id === tiendaId)) return undefined
  const tienda = await db.select().from(tiendas).where(eq(tiendas.id, tiendaId)).get()
  if (!tienda || tienda.isDeleted) return undefined
  return `Esto es de ${tienda.nombre}: solo quien trabaja ahí puede cambiarlo.`
}

/** Services ask before they change a document. Fails with a text for the user. */
export async function requireStore(tiendaId: string): Promise<void> {
  const problem = await problemOfStore(tiendaId)
  if (problem) throw new Problem(problem)
}

interface Stay {
  /** The store that the page keeps; missing while it follows the active store. */
  place: Workplace | undefined
  /** Where the page was last, for while it is hidden because no store is open. */
  lastPlace?: Workplace
  /** Makes the page keep its store until the returned function is called. */
  stay: () => () => void
}
export const StayContext = createContext<Stay | undefined>(undefined)

/** The same for pages, always up to date. Missing while no store is open, which can't happen inside `<Allowed inStore>`. */
export function useWorkplace(): Workplace | undefined {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const user = useAuthStore((state) => state.user)
  const { activeStoreId: tiendaId, ownerId: storeOwnerId } = useActiveStore()
  const stay = useContext(StayContext)
  if (stay?.place) return stay.place
  if (ownerId && user && tiendaId && storeOwnerId === ownerId) return { ownerId, tiendaId, user }
  return stay?.lastPlace
}

/** The store where a sheet was opened, for what it saves. */
export function useOpenedInTiendaId(): string | undefined {
  const active = useWorkplace()
  const [openedInTiendaId] = useState(active?.tiendaId)
  return openedInTiendaId
}

/** Lets a page keep the store in which something was begun on it, see `useStaysInStore`. */
export function useStay(): Stay {
  const active = useWorkplace()
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const uid = useAuthStore((state) => state.user?.uid)
  const [count, setCount] = useState(0)
  const [place, setPlace] = useState(active)
  const isElsewhere = active?.tiendaId !== place?.tiendaId || active?.ownerId !== place?.ownerId
  if (!count && active && isElsewhere) setPlace(active)
  // The store isn't kept once another business or user is active.
  const isBegun = count > 0 && place?.ownerId === ownerId && place?.user.uid === uid
  const stay = useCallback(() => {
    setCount((count) => count + 1)
    return () => setCount((count) => count - 1)
  }, [])
  return useMemo(
    () => ({ place: isBegun ? place : undefined, lastPlace: place, stay }),
    [isBegun, place, stay],
  )
}

/**
 * Keeps the page in the store where something was begun on it, whichever store is active by now. Even a user who may work
 * nowhere any more still sees what he has typed, until he gives it up.
 */
export function useStaysInStore(isBegun = true) {
  const stay = useContext(StayContext)?.stay
  useLayoutEffect(() => (isBegun ? stay?.() : undefined), [isBegun, stay])
}
