import { useLive } from '../database'
import { Allowed } from '../session/business/Allowed'
import { useAuthStore } from '../session/business/useAuthStore'
import { UsuariosScreen } from './UsuariosScreen'
import { collaboratorsAmong, queryUsuarios } from './usuariosQueries'

export function EnhancedUsuariosScreen() {
  return (
    <Allowed anyOf={['isOwner']} title="Usuarios">
      <Collaborators />
    </Allowed>
  )
}

function Collaborators() {
  const owner = useAuthStore((state) => state.user)
  const { data, ...result } = useLive(owner ? queryUsuarios(owner.uid) : undefined)
  return (
    <UsuariosScreen
      usuarios={{ ...result, data: owner && data ? collaboratorsAmong(data, owner) : undefined }}
    />
  )
}
