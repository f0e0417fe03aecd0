import { SYNC_TABLE_LABELS } from './cloudDocuments'
import type { Pass } from './pass'
import { useSyncStore } from './useSyncStore'

/** Tells people which table is being downloaded. */
export function showProgress({ device: { tables } }: Pass, table: string) {
  const { setSyncProgress, setSyncStatusMessage } = useSyncStore.getState()
  setSyncProgress((tables.indexOf(table) / tables.length) * 0.8)
  setSyncStatusMessage(`Descargando ${SYNC_TABLE_LABELS[table] ?? table}...`)
}
