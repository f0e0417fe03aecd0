import { db, useLive } from '../../database'
import { ownedBy } from '../../database/conditions'
import { configuracionGlobal, empresas, isTallerActivo } from '../../database/tables'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'

/** Whether the open business runs the workshop. Until that is known it does. */
export function useTallerActive(): boolean {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId) ?? ''
  const config = useLive(db.select().from(configuracionGlobal).where(ownedBy(configuracionGlobal, ownerId)))
  const empresa = useLive(db.select().from(empresas).where(ownedBy(empresas, ownerId)))
  return !config.data || !empresa.data || isTallerActivo(config.data[0], empresa.data[0])
}
