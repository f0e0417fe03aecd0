import { useLive } from '../database'
import type { Perfil } from '../database/tables'
import { Allowed } from '../session/business/Allowed'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { askToRemove, EditableRow, ListScreen, RoundButton } from '../ui'
import { goBack, navigate } from '../ui/navigation'
import { countHolders, queryPerfiles } from './perfilesQueries'
import { deletePerfil } from './perfilesService'

export function EnhancedPerfilesAccesoScreen() {
  return (
    <Allowed anyOf={['isOwner']} title="Perfiles de Acceso">
      <Profiles />
    </Allowed>
  )
}

function Profiles() {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const perfiles = useLive(ownerId ? queryPerfiles(ownerId) : undefined)
  return (
    <ListScreen
      title="Perfiles de Acceso"
      onBack={goBack}
      read={perfiles}
      empty={{
        icon: 'shield-account-outline',
        title: 'No hay perfiles de acceso.',
        text: "Presiona el botón '+' para decidir qué puede hacer tu equipo.",
      }}
      floating={<RoundButton label="Nuevo Perfil" onPress={() => navigate('AddPerfilModal')} />}
      renderItem={(perfil) => (
        <EditableRow
          icon="shield-account"
          title={perfil.nombre}
          onEdit={() => navigate('AddPerfilModal', { perfilId: perfil.id })}
          onDelete={() => askToDelete(perfil)}
          locked={!!perfil.isDefault}
        />
      )}
    />
  )
}

const askToDelete = ({ id, nombre }: Perfil) =>
  askToRemove(
    {
      title: 'Eliminar Perfil',
      question: async () =>
        `¿Estás seguro de que quieres eliminar "${nombre}"?${describeLoss(await countHolders(id))}`,
      failure: 'No se pudo eliminar el perfil.',
    },
    () => deletePerfil(id),
  )

function describeLoss(holders: number) {
  if (!holders) return ''
  return holders === 1
    ? ' Un usuario lo tiene y se quedará sin permisos hasta que le des otro perfil.'
    : ` ${holders} usuarios lo tienen y se quedarán sin permisos hasta que les des otro perfil.`
}
