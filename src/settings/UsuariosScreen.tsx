import type { Usuario } from '../database/tables'
import { deleteUserWithInvitation } from '../session/team/collaborators'
import { Card, confirm, EditableRow, Empty, Loading, RoundButton, Rows, Screen, showAlert } from '../ui'
import { goBack, navigate } from '../ui/navigation'

/** The people whom the owner has invited. */
export function UsuariosScreen({ usuarios }: { usuarios?: Usuario[] | null }) {
  return (
    <Screen
      title="Usuarios"
      onBack={goBack}
      scroll={!!usuarios?.length}
      floating={<RoundButton label="Nuevo Usuario" onPress={() => navigate('AddUsuarioModal')} />}
    >
      {!usuarios && <Loading />}
      {usuarios?.length === 0 && (
        <Empty
          icon="account-group-outline"
          title="No hay usuarios invitados."
          text="Presiona el botón '+' para invitar a tu equipo."
        />
      )}
      {!!usuarios?.length && (
        <Card>
          <Rows>
            {usuarios.map((usuario) => (
              <EditableRow
                key={usuario.id}
                icon="account"
                title={usuario.nombre}
                subtitle={usuario.correoElectronico}
                onEdit={() => navigate('AddUsuarioModal', { usuarioId: usuario.id })}
                onDelete={() => askToDelete(usuario)}
              />
            ))}
          </Rows>
        </Card>
      )}
    </Screen>
  )
}

async function askToDelete(usuario: Usuario) {
  const question = `¿Estás seguro de que quieres eliminar a ${usuario.nombre}?`
  if (!(await confirm('Eliminar Usuario', question, { action: 'Eliminar', harmful: true }))) return
  try {
    await deleteUserWithInvitation(usuario)
  } catch (error) {
    console.error('Error al eliminar el usuario:', error)
    void showAlert('Error', 'No se pudo eliminar al usuario. Por favor, inténtalo de nuevo.')
  }
}
