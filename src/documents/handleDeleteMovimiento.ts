import { askToRemove, attempt } from '../ui/forms/attempt'
import { showAlert } from '../ui/windows/dialogs'
import { problemOfRemoval, type Removable, removeMovimiento } from './documentosService'

const FAILURE = 'No se pudo eliminar el movimiento.'

/** Asks, and deletes. Gives whether the document is gone. */
export const handleDeleteMovimiento = (documento: Removable): Promise<boolean> =>
  attempt(FAILURE, async () => {
    const problem = await problemOfRemoval(documento)
    if (problem) {
      await showAlert('Acción no permitida', problem)
      return false
    }
    const question =
      '¿Estás seguro de que quieres eliminar este movimiento? Esta acción no se puede deshacer.'
    return askToRemove({ title: 'Eliminar Movimiento', question, failure: FAILURE }, () =>
      removeMovimiento(documento),
    )
  })
