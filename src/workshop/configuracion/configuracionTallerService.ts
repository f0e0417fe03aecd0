import type { ConfiguracionGlobal } from '../../database/tables'
import { saveConfiguracion } from '../../session/business/configuracion'
import { requirePermission } from '../../session/business/permissions'

/** Changes how all stores repair things. */
export async function saveConfiguracionTaller(changes: Partial<ConfiguracionGlobal>): Promise<void> {
  await requirePermission('sucursales_editar')
  await saveConfiguracion(changes)
}
