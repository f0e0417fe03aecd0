import { eq, isNull, or } from 'drizzle-orm'
import { write } from '../database'
import { type Perfil, perfiles, permissionProperties } from '../database/tables'
import { PROFILE_PERMISSIONS, type ProfilePermission, requireOwner } from '../session/business/permissions'
import { changeRecord } from '../session/records/changeRecord'

export type PerfilDetails = { nombre: string } & Record<ProfilePermission, boolean>

/** Gives its id. */
export async function createPerfil(details: PerfilDetails): Promise<string> {
  const columns = { ...toColumns(details), nombre: details.nombre.trim() }
  const userId = await requireOwner()
  const [perfil] = await write('createPerfil', (tx) =>
    tx
      .insert(perfiles)
      .values({ ...columns, isDefault: false, userId })
      .returning(),
  )
  return perfil!.id
}

export const updatePerfil = (id: string, changes: Partial<PerfilDetails>) => change(id, toColumns(changes))

/** Its collaborators keep its id, and may do nothing until they get another one. */
export const deletePerfil = (id: string) => change(id, { isDeleted: true })

async function change(id: string, columns: Partial<Perfil>): Promise<void> {
  await requireOwner()
  await changeRecord(perfiles, id, columns, isEditable)
}

/** Not those that are built in. */
const isEditable = or(isNull(perfiles.isDefault), eq(perfiles.isDefault, false))

const toColumns = ({ nombre, ...permissions }: Partial<PerfilDetails>): Partial<Perfil> => ({
  nombre: nombre?.trim(),
  ...Object.fromEntries(PROFILE_PERMISSIONS.map((name) => [permissionProperties[name], permissions[name]])),
})
