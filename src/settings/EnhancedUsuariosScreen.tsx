import { useLive } from '../database'
import { useAuthStore } from '../session/business/useAuthStore'
import { OwnerOnly } from './OwnerOnly'
import { UsuariosScreen } from './UsuariosScreen'
import { collaboratorsAmong, queryUsuarios } from './usuariosQueries'

export function EnhancedUsuariosScreen() {
  return (
    <OwnerOnly title="Usuarios">
      <Collaborators />
    </OwnerOnly>
  )
}

function Collaborators() {
  const owner = useAuthStore((state) => state.user)
  const { data } = useLive(owner ? queryUsuarios(owner.uid) : undefined)
  return <UsuariosScreen usuarios={owner && data && collaboratorsAmong(data, owner)} />
}
