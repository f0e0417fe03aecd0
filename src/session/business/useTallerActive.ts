import { db, useLive } from '../../database'
import { queryConfiguracion, queryEmpresa } from '../../database/records/businessRecords'
import { isTallerActivo } from '../../database/tables'
import { useDatabaseSelectionStore } from './useDatabaseSelectionStore'

/** Whether the open business runs the workshop. True until its settings are read. */
export function useTallerActive(): boolean {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId) ?? ''
  const config = useLive(queryConfiguracion(db, ownerId))
  const empresa = useLive(queryEmpresa(db, ownerId))
  return !config.data || !empresa.data || isTallerActivo(config.data[0], empresa.data[0])
}
