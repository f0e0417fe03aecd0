import { useLivePage } from '../../database/live/useLivePage'
import { type Gasto, NOT_FROM_TILL } from '../../database/tables'
import { formatDay } from '../../lib/dates'
import { Allowed } from '../../session/business/Allowed'
import { usePermissions } from '../../session/business/permissions'
import { explainUnseen } from '../../session/business/unseenRecords'
import { useWorkplace } from '../../session/business/workplace'
import { useActiveStoreLabel } from '../../session/tiendas/tiendasQueries'
import { Amount, askToRemove, EditableRow, ListScreen, RoundButton, useVisits } from '../../ui'
import { navigate, openMenu } from '../../ui/navigation'
import { queryGastos } from './gastosQueries'
import { deleteGasto } from './gastosService'

/** What the active store has spent, mostly from its till. */
export const EnhancedGastosScreen = () => (
  <Allowed title="Gastos" inStore>
    <GastosScreen />
  </Allowed>
)

function GastosScreen() {
  const tiendaId = useWorkplace()?.tiendaId
  const permissions = usePermissions()
  const { gastos_ver, gastos_crear } = permissions
  const gastos = useLivePage(gastos_ver && tiendaId ? queryGastos(tiendaId) : undefined)
  return (
    <ListScreen
      title="Gastos"
      subtitle={useActiveStoreLabel()}
      onMenu={openMenu}
      read={gastos}
      items={gastos_ver ? gastos.data : []}
      topKey={`${useVisits()} ${tiendaId}`}
      inset={16}
      empty={
        gastos_ver
          ? { icon: 'cash-minus', title: 'No hay gastos registrados.' }
          : {
              icon: 'eye-off-outline',
              title: 'Sin gastos a la vista',
              text: explainUnseen(permissions, ['gastos_crear']) ?? 'No tienes permiso para ver los gastos.',
            }
      }
      floating={gastos_crear && <RoundButton label="Nuevo Gasto" onPress={() => navigate('AddGastoModal')} />}
      renderItem={(gasto) => (
        <GastoListItem gasto={gasto} onEdit={() => navigate('AddGastoModal', { gastoId: gasto.id })} />
      )}
    />
  )
}

function GastoListItem({ gasto, onEdit }: { gasto: Gasto; onEdit: () => void }) {
  const { gastos_editar, gastos_eliminar } = usePermissions()
  return (
    <EditableRow
      title={gasto.nombre}
      subtitle={formatDay(gasto.fecha) + (gasto.legacy_id === NOT_FROM_TILL ? ' • Fondos externos' : '')}
      below={<Amount commas value={gasto.importe} />}
      onEdit={gastos_editar ? onEdit : undefined}
      onDelete={gastos_eliminar ? () => handleDelete(gasto) : undefined}
    />
  )
}

const handleDelete = ({ id, nombre }: Gasto) =>
  askToRemove(
    {
      title: 'Eliminar Gasto',
      question: `¿Estás seguro de que quieres eliminar "${nombre}"?`,
      failure: 'No se pudo eliminar el gasto.',
    },
    () => deleteGasto(id),
  )
