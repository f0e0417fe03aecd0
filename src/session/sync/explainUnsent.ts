import { showAlert } from '../../ui'
import { countChanges } from './syncProblems'
import { useSyncStore } from './useSyncStore'
import type { Unsent } from './useUnsent'

const KEEP = 'Hasta entonces no cierres sesión ni borres la aplicación: aquí está la única copia.'
const RELOAD = 'Busca actualizaciones y toca "Recargar Base de Datos" en Configuración.'

/** Says where the changes are that other devices don't see yet, and what to do about them. */
export function explainUnsent({ waiting, refused, isStuck }: Unsent): Promise<void> {
  if (!waiting) return showAlert('Todo enviado', 'Tus demás dispositivos tienen lo que hiciste en este.')
  return showAlert('Cambios por enviar', [...reasons(), KEEP].join('\n\n'))

  function reasons() {
    if (refused) {
      return [
        `La nube no aceptó ${countChanges(refused)} de este dispositivo, y los demás no ven lo que hiciste.`,
        `${RELOAD} Si eres colaborador, pide al propietario que revise tu perfil de acceso.`,
      ]
    }
    const count = `Este dispositivo tiene ${countChanges(waiting)} por enviar.`
    if (!isStuck) return [`${count} Lo hará solo en cuanto haya conexión con la nube.`]
    return [`${count} Desde hace más de un día no lo logra. ${useSyncStore.getState().error}`, RELOAD]
  }
}
