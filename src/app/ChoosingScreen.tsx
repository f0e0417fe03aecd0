import { checkInvitations, chooseDatabase } from '../session/business/checkInvitations'
import { useAuthStore } from '../session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { askToSignOut } from '../session/signin/signOut'
import { Failed, Screen, SecondAction } from '../ui'
import { LoadingScreen } from './LoadingScreen'

/**
 * Stands behind the sheet that offers the businesses. Opens it again when it was closed, or searches again when
 * that failed.
 */
export function ChoosingScreen() {
  const user = useAuthStore((state) => state.user)
  const { invitationLookup, availableDatabases, isSelectionModalVisible, showModal } =
    useDatabaseSelectionStore()
  const own = availableDatabases.find(({ isOwnDatabase }) => isOwnDatabase)
  if (invitationLookup === 'pending' || isSelectionModalVisible || !user || !own) {
    return <LoadingScreen />
  }
  const hasFailed = invitationLookup === 'failed'
  const foot = (
    <>
      {hasFailed && <SecondAction label="Abrir mis propios datos" onPress={() => chooseDatabase(own)} />}
      <SecondAction label="Cerrar Sesión" icon="logout" color="danger" large onPress={askToSignOut} />
    </>
  )
  return (
    <Screen scroll={false} foot={foot}>
      {hasFailed ? (
        <Failed
          icon="cloud-off-outline"
          title="Sin respuesta de la nube"
          text="No pudimos ver si alguien comparte su negocio contigo. Revisa tu conexión."
          action={{ label: 'Intentar de nuevo', onPress: () => checkInvitations(user) }}
        />
      ) : (
        <Failed
          icon="database-sync-outline"
          title="Elige una base de datos"
          text="Para continuar, selecciona el negocio en el que vas a trabajar."
          action={{ label: 'Elegir', onPress: showModal }}
        />
      )}
    </Screen>
  )
}
