import { useEffect } from 'react'
import { signOut } from '../session/signin/signOut'
import { acceptNotice, type DataSetNotice, useDataSetNotice } from '../session/sync/dataSet/dataSetNotice'
import { countChanges } from '../session/sync/syncProblems'
import { choose, showAlert } from '../ui'

/** Says what became of the records on this device, or asks about them. */
export function DataSetNotices() {
  const notice = useDataSetNotice((state) => state.notice)
  useEffect(() => {
    if (notice) void tell(notice)
  }, [notice])
  return null
}

async function tell({ kind, unsent }: DataSetNotice) {
  if (kind === 'accessEnded') {
    const lost = unsent
      ? `\n\n${countChanges(unsent)} sin enviar se ${unsent === 1 ? 'perdió' : 'perdieron'}.`
      : ''
    await showAlert(
      'Acceso terminado',
      `El propietario ya no comparte este negocio contigo. Sus datos se borraron de este dispositivo.${lost}`,
      [{ label: 'Entendido' }],
    )
    return acceptNotice()
  }
  const answer = await choose(
    'Datos de otro negocio',
    `Este dispositivo guarda ${countChanges(unsent)} sin enviar de otro negocio. Para conservarlos, cierra sesión y entra con la cuenta de antes.`,
    [{ value: 'discard', label: 'Perderlos y continuar', harmful: true }],
    'Cerrar Sesión',
  )
  return answer ? acceptNotice() : signOut()
}
