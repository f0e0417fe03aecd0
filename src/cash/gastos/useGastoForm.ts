import { toCents } from '../../lib/money'
import { useOpenedInTiendaId } from '../../session/business/workplace'
import { useRecordForm } from '../../session/records/useRecordForm'
import { useSheetRoute } from '../../ui/navigation'
import { queryGasto } from './gastosQueries'
import { createGasto, type GastoDetails, updateGasto } from './gastosService'

const blank: GastoDetails = { nombre: '', importe: undefined, fecha: undefined }

/** The form of a new expense, or of the one with this id. */
export function useGastoForm(gastoId: string | undefined) {
  const openedInTiendaId = useOpenedInTiendaId()
  return useRecordForm({
    sheet: useSheetRoute(),
    record: gastoId ? queryGasto(gastoId) : undefined,
    blank,
    isComplete: ({ nombre, importe }) => nombre.trim() !== '' && toCents(importe ?? 0) > 0,
    create: (gasto) => createGasto(gasto, openedInTiendaId),
    update: ({ id }, changes) => updateGasto(id, changes),
    rights: { create: 'gastos_crear', edit: 'gastos_editar' },
    failure: 'No se pudo guardar el gasto.',
  })
}
