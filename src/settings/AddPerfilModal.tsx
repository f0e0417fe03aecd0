import type { ProfilePermission } from '../session/business/permissions'
import { FormSheet, Section, TextField } from '../ui'
import type { ScreenProps } from '../ui/navigation'
import { PermissionGroup } from './PermissionGroup'
import { PERMISSION_GROUPS } from './permissionGroups'
import { usePerfilForm } from './usePerfilForm'

/** Creates an access profile, or edits the one with the id in the parameters. */
export function AddPerfilModal({ route }: ScreenProps<'AddPerfilModal'>) {
  const perfilId = route.params?.perfilId
  const { form, fields, change } = usePerfilForm(perfilId)
  return (
    <FormSheet
      form={form}
      icon={perfilId ? 'shield-edit-outline' : 'shield-account-outline'}
      title={perfilId ? 'Editar Perfil de Acceso' : 'Nuevo Perfil de Acceso'}
      subtitle={perfilId ? 'Modifica los permisos del rol' : 'Configura los permisos para colaboradores'}
      action={perfilId ? 'Guardar Cambios' : 'Guardar Perfil'}
      missing={{ title: 'No se encontró el perfil' }}
    >
      <Section>DATOS GENERALES</Section>
      <TextField
        label="Nombre del Perfil / Rol"
        required
        icon="badge-account-outline"
        placeholder="Ej. Cajero, Vendedor, Gerente"
        value={fields.nombre}
        onChangeText={(nombre) => change({ nombre })}
        error={fields.nombre && !fields.nombre.trim() ? 'El nombre del perfil no puede estar vacío.' : null}
        autoFocus={!perfilId}
      />
      <Section>PERMISOS DEL PERFIL</Section>
      {PERMISSION_GROUPS.map(({ title, icon, labels }) => (
        <PermissionGroup
          key={title}
          title={title}
          icon={icon}
          items={(Object.keys(labels) as ProfilePermission[]).map((name) => ({
            label: labels[name]!,
            value: fields[name],
            onChange: (isGranted) => change({ [name]: isGranted }),
          }))}
        />
      ))}
    </FormSheet>
  )
}
