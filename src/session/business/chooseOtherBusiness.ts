import { showAlert } from '../../ui'
import { hasUnsaved } from '../../ui/forms/unsaved'
import { findInvitations, offerDatabases } from './checkInvitations'
import { useAuthStore } from './useAuthStore'
import { useDatabaseSelectionStore } from './useDatabaseSelectionStore'

/** Offers all businesses that the user may open. The open one stays open until he has chosen another. */
export async function chooseOtherBusiness(): Promise<void> {
  const { user } = useAuthStore.getState()
  if (!user) return
  const shared = await findInvitations(user)
  // The answer may take 10 seconds: he is in the middle of a sale by now, which another business would close.
  if (hasUnsaved()) return
  if (!shared) {
    return showAlert(
      'Sin respuesta de la nube',
      'No pudimos ver qué otros negocios puedes abrir. Este sigue abierto. Revisa tu conexión e intenta de nuevo.',
    )
  }
  const isOwn = useDatabaseSelectionStore.getState().selectedOwnerId === user.uid
  if (!shared.length && isOwn) {
    return showAlert(
      'No hay otro negocio',
      `Nadie comparte su negocio con ${user.email}. Pide al dueño que te agregue en «Usuarios» con este correo.`,
    )
  }
  offerDatabases(user, shared)
}
