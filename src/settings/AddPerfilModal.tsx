import type { ProfilePermission } from '../session/permissions'
import { Failed, Loading, MainAction, Section, Sheet, TextField } from '../ui'
import type { ScreenProps } from '../ui/navigation'
import { PermissionGroup } from './PermissionGroup'
import { PERMISSION_GROUPS } from './permissionGroups'
import { usePerfilForm } from './usePerfilForm'

/** Creates an access profile, or edits the one with the id in the parameters. */
export function AddPerfilModal({ route }: ScreenProps<'AddPerfilModal'>) {
  const perfilId = route.params?.perfilId
  const form = usePerfilForm(perfilId)
  return (
    <Sheet
      {...form.sheet}
      icon={perfilId ? 'shield-edit-outline' : 'shield-account-outline'}
      title={perfilId ? 'Editar Perfil de Acceso' : 'Nuevo Perfil de Acceso'}
      subtitle={perfilId ? 'Modifica los permisos del rol' : 'Configura los permisos para colaboradores'}
      action={
        form.state !== 'missing' && (
          <MainAction
            icon="check"
            label={perfilId ? 'Guardar Cambios' : 'Guardar Perfil'}
            onPress={form.save}
            busy={form.isSaving}
            disabled={!form.canSave}
          />
        )
      }
    >
      {form.state === 'loading' && <Loading />}
      {form.state === 'missing' && (
        <Failed
          title="No se encontró el perfil"
          text="Es posible que se haya eliminado en otro dispositivo."
          action={{ label: 'Cerrar', onPress: form.close }}
        />
      )}
      {form.state === 'ready' && <PerfilFields form={form} autoFocus={!perfilId} />}
    </Sheet>
  )
}

interface PerfilFieldsProps {
  form: ReturnType<typeof usePerfilForm>
  autoFocus: boolean
}

function PerfilFields({ form, autoFocus }: PerfilFieldsProps) {
  const { nombre, setNombre, permissions, grant } = form
  return (
    <>
      <Section>DATOS GENERALES</Section>
      <TextField
        label="Nombre del Perfil / Rol"
        required
        icon="badge-account-outline"
        placeholder="Ej. Cajero, Vendedor, Gerente"
        value={nombre}
        onChangeText={setNombre}
        error={nombre && !nombre.trim() ? 'El nombre del perfil no puede estar vacío.' : null}
        autoFocus={autoFocus}
      />
      <Section>PERMISOS DEL PERFIL</Section>
      {PERMISSION_GROUPS.map(({ title, icon, labels }) => (
        <PermissionGroup
          key={title}
          title={title}
          icon={icon}
          items={(Object.keys(labels) as ProfilePermission[]).map((name) => ({
            label: labels[name]!,
            value: permissions[name],
            onChange: (isGranted) => grant(name, isGranted),
          }))}
        />
      ))}
    </>
  )
}
