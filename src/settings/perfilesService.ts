import { and, eq, isNull, or } from 'drizzle-orm'
import { write } from '../database'
import { alive } from '../database/conditions'
import { type Perfil, perfiles, permissionProperties } from '../database/tables'
import { PROFILE_PERMISSIONS, type ProfilePermission, requireOwner } from '../session/business/permissions'

export interface PerfilDetails {
  nombre: string
  permissions: Record<ProfilePermission, boolean>
}

export async function createPerfil(details: PerfilDetails): Promise<void> {
  const userId = await requireOwner()
  await write('createPerfil', (tx) =>
    tx.insert(perfiles).values({ ...toColumns(details), isDefault: false, userId }),
  )
}

export const updatePerfil = (id: string, details: PerfilDetails) => change(id, toColumns(details))

/** Its collaborators keep its id, and may do nothing until they get another one. */
export const deletePerfil = (id: string) => change(id, { isDeleted: true })

async function change(id: string, columns: Partial<Perfil>): Promise<void> {
  await requireOwner()
  const changed = await write('changePerfil', (tx) =>
    tx
      .update(perfiles)
      .set({ ...columns, lastModifiedAt: Date.now() })
      .where(and(eq(perfiles.id, id), alive(perfiles), isEditable))
      .returning({ id: perfiles.id }),
  )
  if (!changed.length) throw new Error('The profile is built in, or was deleted meanwhile')
}

const isEditable = or(isNull(perfiles.isDefault), eq(perfiles.isDefault, false))

const toColumns = ({ nombre, permissions }: PerfilDetails) => ({
  nombre: nombre.trim(),
  ...Object.fromEntries(PROFILE_PERMISSIONS.map((name) => [permissionProperties[name], permissions[name]])),
})
