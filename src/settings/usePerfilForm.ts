import { PROFILE_PERMISSIONS, permissionsOf } from '../session/business/permissions'
import { useRecordForm } from '../session/records/useRecordForm'
import { useSheetRoute } from '../ui/navigation'
import { queryPerfil } from './perfilesQueries'
import { createPerfil, type PerfilDetails, updatePerfil } from './perfilesService'

/** A new profile grants everything at first. */
const blank = {
  nombre: '',
  ...Object.fromEntries(PROFILE_PERMISSIONS.map((name) => [name, true])),
} as PerfilDetails

/** A new profile, or the one with an id. */
export const usePerfilForm = (perfilId: string | undefined) =>
  useRecordForm({
    sheet: useSheetRoute(),
    record: perfilId ? queryPerfil(perfilId) : undefined,
    blank,
    toFields: (perfil) => ({ nombre: perfil.nombre, ...permissionsOf(perfil) }),
    isComplete: ({ nombre }) => nombre.trim() !== '',
    create: createPerfil,
    update: ({ id }, changes) => updatePerfil(id, changes),
    rights: { create: 'isOwner', edit: 'isOwner' },
    failure: 'No se pudo guardar el perfil.',
  })
