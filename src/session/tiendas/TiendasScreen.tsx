import type { Tienda } from '../../database/tables'
import { askToRemove, Card, Circle, EditableRow, ListScreen, RoundButton } from '../../ui'
import { goBack, navigate } from '../../ui/navigation'
import { usePermissions } from '../business/permissions'
import { useAllowedStores } from './tiendasQueries'
import { deleteTienda, requireOtherStore } from './tiendasService'

interface TiendasScreenProps {
  /** Names what would be missing after the store is closed, for the question before that. */
  whatIsLeft?: (tienda: Tienda) => Promise<string | undefined>
}

export function TiendasScreen({ whatIsLeft }: TiendasScreenProps) {
  const { sucursales_ver, sucursales_crear, sucursales_editar, sucursales_eliminar } = usePermissions()
  const stores = useAllowedStores()
  return (
    <ListScreen
      title="Sucursales"
      onBack={goBack}
      read={stores}
      items={sucursales_ver ? stores.data : []}
      loading="Cargando tiendas..."
      empty={{ icon: 'store', title: 'No tienes acceso a ninguna sucursal.' }}
      floating={
        sucursales_crear && <RoundButton label="Nueva Sucursal" onPress={() => navigate('AddTiendaModal')} />
      }
      cards
      renderItem={(tienda) => (
        <Card>
          <EditableRow
            large
            left={<Circle icon="store" size={50} picture={tienda.foto_uri} />}
            title={tienda.nombre}
            subtitle={tienda.direccion ?? undefined}
            onEdit={sucursales_editar ? () => navigate('AddTiendaModal', { tiendaId: tienda.id }) : undefined}
            onDelete={sucursales_eliminar ? () => askToDelete(tienda, whatIsLeft) : undefined}
          />
        </Card>
      )}
    />
  )
}

const askToDelete = (tienda: Tienda, whatIsLeft?: TiendasScreenProps['whatIsLeft']) =>
  askToRemove(
    {
      title: 'Eliminar Sucursal',
      question: async () => {
        await requireOtherStore(tienda)
        const left = await whatIsLeft?.(tienda)
        const question = `¿Estás seguro de que quieres eliminar "${tienda.nombre}"? Esta acción no se puede deshacer.`
        return left ? `${left}\n\n${question}` : question
      },
      failure: 'No se pudo eliminar la sucursal.',
    },
    () => deleteTienda(tienda),
  )
