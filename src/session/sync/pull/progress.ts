import { labelOf } from '../cloudDocuments'
import { useSyncStore } from '../useSyncStore'

/** Shows the user which table is being downloaded, and what share of all records the device has. */
export function showProgress(table: string, share: number) {
  const { setSyncProgress, setSyncStatusMessage } = useSyncStore.getState()
  setSyncProgress(share * 0.8)
  setSyncStatusMessage(`Descargando ${labelOf(table)}...`)
}
