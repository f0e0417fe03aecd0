import { deleteFile, reopenFile } from '../database'
import { clearLocationFixMark } from '../database/records/dbFixes'
import { rescueChanges } from '../session/sync/dataSet/rescue'
import { countChanges, describeProblem } from '../session/sync/syncProblems'
import { useSyncStore } from '../session/sync/useSyncStore'
import { confirm, showAlert } from '../ui'

/**
 * Deletes a damaged database file, whose records are then downloaded again. Gives false when the file stays: because the
 * cloud can't be reached, or because the user keeps changes that couldn't be sent.
 */
export async function replaceFile(): Promise<boolean> {
  try {
    await reopenFile()
    const unsent = await rescueChanges()
    if (unsent !== 0 && !(await givesUp(unsent))) return false
  } catch (error) {
    console.warn('[startup] the damaged file stays:', error)
    await showAlert('Por ahora no se puede', describeProblem(error))
    return false
  }
  await deleteFile()
  await clearLocationFixMark()
  // The new file is empty: the first synchronisation must fill it again.
  useSyncStore.getState().resetSyncState()
  return true
}

const givesUp = (unsent: number | undefined) =>
  confirm(
    'Cambios sin enviar',
    unsent === undefined
      ? 'No se puede saber si todo lo de este dispositivo está en la nube. Si continúas, se perderá lo que falte.'
      : `${countChanges(unsent)} de este dispositivo no ${unsent === 1 ? 'se pudo' : 'se pudieron'} enviar. Si continúas, se ${unsent === 1 ? 'perderá' : 'perderán'}.`,
    { action: 'Borrar', harmful: true },
  )
