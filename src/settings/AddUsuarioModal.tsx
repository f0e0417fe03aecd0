import { Failed, Loading, MainAction, Sheet } from '../ui'
import type { ScreenProps } from '../ui/navigation'
import { UsuarioFields } from './UsuarioFields'
import { useUsuarioForm } from './useUsuarioForm'

/** Invites a collaborator, or edits the one with the id in the parameters. */
export function AddUsuarioModal({ route }: ScreenProps<'AddUsuarioModal'>) {
  const usuarioId = route.params?.usuarioId
  const form = useUsuarioForm(usuarioId)
  return (
    <Sheet
      {...form.sheet}
      icon={usuarioId ? 'account-cog-outline' : 'account-group-outline'}
      title={usuarioId ? 'Editar Usuario' : 'Nuevo Usuario'}
      subtitle={
        usuarioId ? 'Actualiza perfil y permisos del colaborador' : 'Invita o registra un nuevo colaborador'
      }
      action={
        form.state !== 'missing' && (
          <MainAction
            icon="check"
            label={usuarioId ? 'Guardar Cambios' : 'Guardar Usuario'}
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
          icon="account-off-outline"
          title="No se encontró el usuario"
          text="Es posible que se haya eliminado en otro dispositivo."
          action={{ label: 'Cerrar', onPress: form.close }}
        />
      )}
      {form.state === 'ready' && <UsuarioFields form={form} autoFocus={!usuarioId} />}
    </Sheet>
  )
}
