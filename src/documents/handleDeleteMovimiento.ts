import { db } from '../database'
import { DocumentType } from '../database/tables'
import { readLines } from '../ledger/documents/readDocument'
import { requireUnreturned } from '../ledger/documents/returnedGoods'
import { askToRemove, attempt } from '../ui/forms/attempt'
import { showAlert } from '../ui/windows/dialogs'
import { problemOfRemoval, type Removable, removeMovimiento } from './documentosService'
import { removalEffects } from './removalEffects'

const FAILURE = 'No se pudo eliminar el movimiento.'

/** Asks, and deletes. Gives whether the document is gone. */
export const handleDeleteMovimiento = (documento: Removable): Promise<boolean> =>
  attempt(FAILURE, async () => {
    const problem = await problemOfRemoval(documento)
    if (problem) {
      await showAlert('Acción no permitida', problem)
      return false
    }
    // A sale that has come back isn't deleted: the question would promise its pieces.
    if (documento.tipoMovimiento === DocumentType.venta) {
      await requireUnreturned(db, await readLines(db, documento.id))
    }
    const effects = await removalEffects(documento)
    const question = [
      '¿Estás seguro de que quieres eliminar este movimiento? Esta acción no se puede deshacer.',
      effects.join(' '),
    ]
      .filter(Boolean)
      .join('\n\n')
    return askToRemove({ title: 'Eliminar Movimiento', question, failure: FAILURE }, () =>
      removeMovimiento(documento),
    )
  })
