import { type ReactNode, useEffect } from 'react'
import { rebuildAllStockCache } from '../../../database/stock/stockCache'
import { useAuthStore } from '../../business/useAuthStore'
import { useDatabaseSelectionStore } from '../../business/useDatabaseSelectionStore'
import { useSyncStore } from '../useSyncStore'
import { createOrchestrator } from './orchestrator'

const beginSession = createOrchestrator(() =>
  rebuildAllStockCache((progress, message) => {
    const { setSyncProgress, setSyncStatusMessage } = useSyncStore.getState()
    setSyncProgress(progress)
    setSyncStatusMessage(message)
  }),
)

/** Keeps the open business in step with the cloud for as long as it is shown. */
export function SyncOrchestrator({ children }: { children: ReactNode }) {
  const uid = useAuthStore(({ user }) => user?.uid)
  const email = useAuthStore(({ user }) => user?.email ?? null)
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const isFinal = useDatabaseSelectionStore((state) => state.isSelectionFinalized)
  const hasInitialSyncCompleted = useSyncStore((state) => state.hasInitialSyncCompleted)

  useEffect(() => {
    if (uid && ownerId && isFinal) return beginSession({ uid, email, ownerId, hasInitialSyncCompleted })
  }, [uid, email, ownerId, isFinal, hasInitialSyncCompleted])

  return children
}
