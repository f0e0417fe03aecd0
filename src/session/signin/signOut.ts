import { signOut as endSession } from 'firebase/auth'
import { confirm, showAlert } from '../../ui'
import { chooseAgain } from '../business/checkInvitations'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { auth } from '../firebase/firebase'
import { unregisterFcmToken } from '../notifications/pushTokens'
import { askToGiveUp } from '../sync/dataSet/askToGiveUp'
import { leaveDataSet } from '../sync/dataSet/dataSet'

/** Asks, sends what waits, empties the device and signs out. Works without a connection too. */
export async function askToSignOut(): Promise<void> {
  const isSure = await confirm(
    'Cerrar Sesión',
    '¿Estás seguro de que quieres cerrar sesión? Se borrarán todos los datos locales.',
    { action: 'Confirmar', harmful: true },
  )
  if (isSure) await signOut(emptyDevice)
}

/** Leaves the records where they are, unless `prepare` takes them away; when that gives false the user stays. */
export async function signOut(prepare = async () => true): Promise<void> {
  try {
    if (!(await prepare())) return
    // The rest may take some seconds. What is saved now would stay on this device for its next user.
    useDatabaseSelectionStore.getState().reset()
    if (auth.currentUser) await unregisterFcmToken(auth.currentUser.uid)
    await endSession(auth)
  } catch (error) {
    console.error('[signOut]', error)
    // Still signed in, perhaps with his business already closed: he chooses again.
    if (!useDatabaseSelectionStore.getState().isSelectionFinalized) void chooseAgain()
    await showAlert('Error', 'No se pudo cerrar la sesión.')
  }
}

/** False when the user would rather keep what could not be sent. */
async function emptyDevice(): Promise<boolean> {
  const unsent = await leaveDataSet()
  return !unsent || askToGiveUp(unsent, 'cierras sesión')
}
