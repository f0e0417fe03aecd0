import { showAlert } from '../../../ui'
import { countChanges } from '../syncProblems'
import type { Unsent } from './useUnsent'

const KEEP = 'Hasta entonces no cierres sesión ni borres la aplicación: aquí está la única copia.'
const RELOAD = 'Busca actualizaciones y toca "Recargar Base de Datos" en Configuración.'

/** Tells the user how many changes other devices don't see yet, why, and what he can do. */
export function explainUnsent({ isRead, waiting, refused, isStuck, error }: Unsent): Promise<void> {
  if (!isRead) return showAlert('Cambios por enviar', `Aún no se sabe si los hay. ${KEEP}`)
  if (waiting) return showAlert('Cambios por enviar', [...reasons(), KEEP].join('\n\n'))
  if (error) return showAlert('Sin sincronizar', `${error} Lo intentamos de nuevo cada minuto.`)
  return showAlert('Todo enviado', 'Tus demás dispositivos tienen lo que hiciste en este.')

  function reasons() {
    if (refused) {
      return [
        `La nube no aceptó ${countChanges(refused)} de este dispositivo, y los demás no ven lo que hiciste.`,
        `${RELOAD} Si eres colaborador, pide al propietario que revise tu perfil de acceso.`,
      ]
    }
    const count = `Este dispositivo tiene ${countChanges(waiting)} por enviar.`
    if (isStuck) return [`${count} Desde hace más de un día no lo logra. ${error}`, RELOAD]
    return [`${count} ${error}`.trim(), 'Lo hará solo en cuanto la nube responda.']
  }
}
