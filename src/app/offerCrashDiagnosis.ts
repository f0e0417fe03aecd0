import { copyText } from '../device/clipboard'
import { showAlert } from '../ui'
import { checkAndGetCrashLog, clearCrashLog } from './crashLog'
import { checkAndGetUpdatesLogs } from './updatesLog'

const SHOWN = 1000

/** After a crash, at each start until the user deletes the record. */
export async function offerCrashDiagnosis(): Promise<void> {
  const record = await checkAndGetCrashLog()
  if (!record) return
  // For whoever reads the log of the device: a crash may have come with a new script.
  console.warn('[crashLog]', record.errorMessage, await checkAndGetUpdatesLogs())
  const details = `--- ERROR JS --- \n${record.errorStack}\n\n`
  await showAlert(
    'Diagnóstico de Inicio',
    '❌ Se detectó un fallo JS en el inicio anterior.\n\n¿Deseas ver los detalles completos del diagnóstico?',
    [
      { label: 'Borrar registros', kind: 'harmful', onPress: clearCrashLog },
      { label: 'Cerrar', kind: 'cancel' },
      { label: 'Ver detalles', onPress: () => showDetails(details) },
    ],
  )
}

const showDetails = (details: string) =>
  showAlert('Detalles del Diagnóstico', details.slice(0, SHOWN), [
    { label: 'Copiar Todo', onPress: () => copy(details) },
    { label: 'Cerrar', kind: 'cancel' },
  ])

async function copy(details: string) {
  await copyText(details)
  await showAlert('Copiado', 'Los detalles de diagnóstico han sido copiados al portapapeles.')
}
