import { FormSheet } from '../ui'
import type { ScreenProps } from '../ui/navigation'
import { UsuarioFields } from './UsuarioFields'
import { useUsuarioForm } from './useUsuarioForm'

/** Invites a collaborator, or edits the one with the id in the parameters. */
export function AddUsuarioModal({ route }: ScreenProps<'AddUsuarioModal'>) {
  const usuarioId = route.params?.usuarioId
  const { form, ...fields } = useUsuarioForm(usuarioId)
  return (
    <FormSheet
      form={form}
      icon={usuarioId ? 'account-cog-outline' : 'account-group-outline'}
      title={usuarioId ? 'Editar Usuario' : 'Nuevo Usuario'}
      subtitle={
        usuarioId ? 'Actualiza perfil y permisos del colaborador' : 'Invita o registra un nuevo colaborador'
      }
      action={usuarioId ? 'Guardar Cambios' : 'Guardar Usuario'}
      missing={{ title: 'No se encontró el usuario', icon: 'account-off-outline' }}
    >
      <UsuarioFields {...fields} autoFocus={!usuarioId} />
    </FormSheet>
  )
}
