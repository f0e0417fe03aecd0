import { labelOf } from '../cloudDocuments'
import { useSyncStore } from '../useSyncStore'

/** Tells people which table is being downloaded, and what share of all records they have. */
export function showProgress(table: string, share: number) {
  const { setSyncProgress, setSyncStatusMessage } = useSyncStore.getState()
  setSyncProgress(share * 0.8)
  setSyncStatusMessage(`Descargando ${labelOf(table)}...`)
}
