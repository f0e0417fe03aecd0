import { and, eq } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { configuracionGlobal, empresas, isTallerActivo } from '../../database/tables'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'

/** Whether the open business runs the workshop. Until that is known it does. */
export function useTallerActive(): boolean {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId) ?? ''
  const config = useLive(
    db
      .select()
      .from(configuracionGlobal)
      .where(and(eq(configuracionGlobal.userId, ownerId), eq(configuracionGlobal.isDeleted, false))),
  )
  const empresa = useLive(
    db
      .select()
      .from(empresas)
      .where(and(eq(empresas.userId, ownerId), eq(empresas.isDeleted, false))),
  )
  return !config.data || !empresa.data || isTallerActivo(config.data[0], empresa.data[0])
}
