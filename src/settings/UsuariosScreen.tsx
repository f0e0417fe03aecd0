import type { LiveResult } from '../database'
import type { Usuario } from '../database/tables'
import { deleteUserWithInvitation, withdrawInvitation } from '../session/team/collaborators'
import { askToRemove, EditableRow, ListScreen, RoundButton } from '../ui'
import { goBack, navigate } from '../ui/navigation'
import type { LoneInvitation } from './usuariosQueries'
import { WHAT_IS_LOST } from './whatIsLost'

/** The people whom the owner has invited. */
export function UsuariosScreen({ usuarios }: { usuarios: LiveResult<(Usuario | LoneInvitation)[]> }) {
  return (
    <ListScreen
      title="Usuarios"
      onBack={goBack}
      read={usuarios}
      empty={{
        icon: 'account-group-outline',
        title: 'No hay usuarios invitados.',
        text: "Presiona el botón '+' para invitar a tu equipo.",
      }}
      floating={<RoundButton label="Nuevo Usuario" onPress={() => navigate('AddUsuarioModal')} />}
      renderItem={(usuario) =>
        usuario.nombre === undefined ? (
          <EditableRow
            icon="email-alert"
            title={usuario.id}
            subtitle="Tiene una invitación, pero no es usuario."
            onDelete={() => askToWithdraw(usuario.id)}
          />
        ) : (
          <EditableRow
            icon="account"
            title={usuario.nombre}
            subtitle={usuario.correoElectronico}
            onEdit={() => navigate('AddUsuarioModal', { usuarioId: usuario.id })}
            onDelete={() => askToDelete(usuario)}
          />
        )
      }
    />
  )
}

const askToDelete = (usuario: Usuario) =>
  askToRemove(
    {
      title: 'Eliminar Usuario',
      question: `¿Estás seguro de que quieres eliminar a ${usuario.nombre}? ${WHAT_IS_LOST}`,
      failure: 'No se pudo eliminar al usuario. Por favor, inténtalo de nuevo.',
    },
    () => deleteUserWithInvitation(usuario),
  )

const askToWithdraw = (email: string) =>
  askToRemove(
    {
      title: 'Eliminar Invitación',
      question: `Con su invitación, ${email} puede abrir tu negocio. ¿Quieres eliminarla?`,
      failure: 'No se pudo eliminar la invitación. Por favor, inténtalo de nuevo.',
    },
    () => withdrawInvitation(email),
  )
