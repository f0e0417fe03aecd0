import { useLive } from '../database'
import type { Perfil } from '../database/tables'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { Card, confirm, EditableRow, Empty, Loading, RoundButton, Rows, Screen, showAlert } from '../ui'
import { goBack, navigate } from '../ui/navigation'
import { OwnerOnly } from './OwnerOnly'
import { countHolders, queryPerfiles } from './perfilesQueries'
import { deletePerfil } from './perfilesService'

export function EnhancedPerfilesAccesoScreen() {
  return (
    <OwnerOnly title="Perfiles de Acceso">
      <Profiles />
    </OwnerOnly>
  )
}

function Profiles() {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const { data: perfiles } = useLive(ownerId ? queryPerfiles(ownerId) : undefined)
  return (
    <Screen
      title="Perfiles de Acceso"
      onBack={goBack}
      scroll={!!perfiles?.length}
      floating={<RoundButton label="Nuevo Perfil" onPress={() => navigate('AddPerfilModal')} />}
    >
      {!perfiles && <Loading />}
      {perfiles?.length === 0 && (
        <Empty
          icon="shield-account-outline"
          title="No hay perfiles de acceso."
          text="Presiona el botón '+' para decidir qué puede hacer tu equipo."
        />
      )}
      {!!perfiles?.length && (
        <Card>
          <Rows>
            {perfiles.map((perfil) => (
              <EditableRow
                key={perfil.id}
                icon="shield-account"
                title={perfil.nombre}
                onEdit={() => navigate('AddPerfilModal', { perfilId: perfil.id })}
                onDelete={() => askToDelete(perfil)}
                locked={!!perfil.isDefault}
              />
            ))}
          </Rows>
        </Card>
      )}
    </Screen>
  )
}

async function askToDelete({ id, nombre }: Perfil) {
  try {
    const question = `¿Estás seguro de que quieres eliminar "${nombre}"?${describeLoss(await countHolders(id))}`
    if (!(await confirm('Eliminar Perfil', question, { action: 'Eliminar', harmful: true }))) return
    await deletePerfil(id)
  } catch (error) {
    console.error('Error al eliminar el perfil:', error)
    void showAlert('Error', 'No se pudo eliminar el perfil.')
  }
}

function describeLoss(holders: number) {
  if (!holders) return ''
  return holders === 1
    ? ' Un usuario lo tiene y se quedará sin permisos hasta que le des otro perfil.'
    : ` ${holders} usuarios lo tienen y se quedarán sin permisos hasta que les des otro perfil.`
}
