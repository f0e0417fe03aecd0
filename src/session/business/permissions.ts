import { and, eq } from 'drizzle-orm'
import { useMemo } from 'react'
import { db, type LiveResult, useLive } from '../../database'
import { alive, sameEverywhere } from '../../database/query/conditions'
import {
  type Perfil,
  type ProfilePermission,
  perfiles,
  permissionProperties,
  usuarios,
} from '../../database/tables'
import { Problem } from '../../lib/problems'
import { isLocalUser } from './localUser'
import { type Account, useAuthStore } from './useAuthStore'
import { useDatabaseSelectionStore } from './useDatabaseSelectionStore'
import { openBusiness } from './workplace'

export type { ProfilePermission }

/** `isOwner` can't be granted: collaborators and profiles are the owner's alone. */
export type Permission = 'isOwner' | ProfilePermission
export type Permissions = Readonly<Record<Permission, boolean>>

export const PROFILE_PERMISSIONS = Object.keys(permissionProperties) as ProfilePermission[]

const permissions = (isOwner: boolean, isGranted: (name: ProfilePermission) => boolean) =>
  ({
    isOwner,
    ...Object.fromEntries(PROFILE_PERMISSIONS.map((name) => [name, isGranted(name)])),
  }) as Permissions

const EVERYTHING = permissions(true, () => true)
const NOTHING = permissions(false, () => false)

/** The switches of a profile. One that it has no value for is on: the profile may be older than the permission. */
export const permissionsOf = (perfil: Perfil): Permissions =>
  permissions(false, (name) => Boolean(perfil[permissionProperties[name]] ?? true))

const isOwnerOf = (user: Account | null, ownerId: string | null) => user !== null && user.uid === ownerId

const profileOf = (user: Account) =>
  db
    .select()
    .from(perfiles)
    .where(
      and(
        alive(perfiles),
        eq(
          perfiles.id,
          db
            .select({ perfilId: usuarios.perfilId })
            .from(usuarios)
            .where(isLocalUser(user.email))
            .orderBy(sameEverywhere(usuarios))
            .limit(1),
        ),
      ),
    )

/** What the signed-in user may do in the open business, always up to date. Nothing until his profile is read. */
export const usePermissions = (): Permissions => usePermissionsRead().data ?? NOTHING

/** Whether he has one of these rights. What he can't do isn't offered to him. */
export function useHasRight(...anyOf: readonly Permission[]): boolean {
  const permissions = usePermissions()
  return anyOf.some((name) => permissions[name])
}

/** The same for pages that say whether it is still being read, or can't be. */
export function usePermissionsRead(): LiveResult<Permissions> {
  const user = useAuthStore((state) => state.user)
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const isOwner = isOwnerOf(user, ownerId)
  const { data, ...result } = useLive(user && ownerId && !isOwner ? profileOf(user) : undefined)
  const permissions = useMemo(() => data && (data[0] ? permissionsOf(data[0]) : NOTHING), [data])
  return isOwner ? { data: EVERYTHING } : { ...result, data: permissions }
}

/** The same, once, for code outside of screens. */
export async function getPermissions(): Promise<Permissions> {
  const { user } = useAuthStore.getState()
  if (!user) return NOTHING
  if (isOwnerOf(user, useDatabaseSelectionStore.getState().selectedOwnerId)) return EVERYTHING
  const [perfil] = await profileOf(user)
  return perfil ? permissionsOf(perfil) : NOTHING
}

/** Services ask before they act: `await requirePermission('gastos_eliminar')`. The message is for the user. */
export async function requirePermission(...anyOf: Permission[]): Promise<void> {
  const granted = await getPermissions()
  if (!anyOf.some((name) => granted[name])) throw new Problem('No tienes permiso para realizar esta acción.')
}

/** Collaborators, profiles and invitations are the owner's alone. Gives his id. */
export async function requireOwner(): Promise<string> {
  await requirePermission('isOwner')
  return openBusiness()
}
