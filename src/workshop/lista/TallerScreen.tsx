import { Allowed } from '../../session/business/Allowed'
import { usePermissions } from '../../session/business/permissions'
import { useWorkplace, type Workplace } from '../../session/business/workplace'
import { useActiveStoreLabel } from '../../session/tiendas/tiendasQueries'
import { FilterChoice, IconButton, ListScreen, RoundButton, Segments, Tabs } from '../../ui'
import { navigate, openMenu } from '../../ui/navigation'
import { OrdenCard } from './OrdenCard'
import { useTallerLogic } from './useTallerLogic'

/** The devices that the active store has in its workshop, and those that it gave back. */
export function TallerScreen() {
  const place = useWorkplace()
  return (
    <Allowed title="Taller" inStore>
      {place && <Taller key={place.tiendaId} {...place} />}
    </Allowed>
  )
}

function Taller(place: Workplace) {
  const { sucursales_editar } = usePermissions()
  const { ordenes, metrics, choices, choose, searchQuery, setSearchQuery } = useTallerLogic(place)
  const { activeTab, filtroEstadoTaller, filtroGarantia, ordenarPor } = choices
  const isOpenTab = activeTab === 'en_taller'
  const withCount = (label: string, name: keyof NonNullable<typeof metrics>) =>
    metrics ? `${label} (${metrics[name]})` : label
  return (
    <ListScreen
      title="Taller"
      subtitle={useActiveStoreLabel()}
      onMenu={openMenu}
      right={
        sucursales_editar && (
          <IconButton
            icon="cog-outline"
            label="Configuración de Taller"
            onPress={() => navigate('ConfiguracionTaller')}
          />
        )
      }
      tabs={
        <Tabs
          tabs={[
            { value: 'en_taller', label: withCount('En Taller', 'totalEnTaller'), icon: 'tools' },
            { value: 'entregados', label: withCount('Entregados', 'totalEntregados'), icon: 'shield-check' },
          ]}
          value={activeTab}
          onChange={(activeTab) => choose({ activeTab })}
        />
      }
      search={{
        value: searchQuery,
        onChangeText: setSearchQuery,
        placeholder: 'Buscar por folio, cliente, modelo o serie...',
      }}
      filters={
        isOpenTab ? (
          <FilterChoice
            label="Estado"
            choices={[
              ['todos', 'Todos'],
              ['pendiente', withCount('Pendientes', 'pendientes')],
              ['en_reparacion', withCount('En Reparación', 'enReparacion')],
              ['listo', withCount('Listos', 'listos')],
            ]}
            value={filtroEstadoTaller}
            onChange={(filtroEstadoTaller) => choose({ filtroEstadoTaller })}
          />
        ) : (
          <FilterChoice
            label="Garantía"
            choices={[
              ['todos', 'Todos'],
              ['vigente', withCount('🟢 Garantía Vigente', 'garantiasVigentes')],
              ['vencida', '⚪ Garantía Vencida'],
              ['cancelados', withCount('🔴 Cancelados', 'cancelados')],
            ]}
            value={filtroGarantia}
            onChange={(filtroGarantia) => choose({ filtroGarantia })}
          />
        )
      }
      header={
        isOpenTab && ordenes.data?.length ? (
          <Segments
            aria-label="Orden de la lista"
            tabs={[
              { value: 'prioridad', label: 'Por Prioridad', icon: 'lightning-bolt' },
              { value: 'recientes', label: 'Más Recientes', icon: 'clock-outline' },
            ]}
            value={ordenarPor}
            onChange={(ordenarPor) => choose({ ordenarPor })}
          />
        ) : undefined
      }
      read={ordenes}
      loading="Cargando órdenes de taller..."
      empty={
        isOpenTab
          ? {
              icon: 'tools',
              title: 'No hay equipos en taller',
              text: searchQuery
                ? NOT_FOUND
                : 'Presiona el botón "+" para registrar un nuevo recibo de equipo.',
            }
          : {
              icon: 'shield-check-outline',
              title: 'No hay órdenes entregadas',
              text: searchQuery
                ? NOT_FOUND
                : 'Las órdenes marcadas como entregadas aparecerán aquí con su seguimiento de garantía.',
            }
      }
      topKey={JSON.stringify([choices, searchQuery])}
      cards
      floating={<RoundButton label="Nuevo Recibo" onPress={() => navigate('NuevoReciboTaller')} />}
      renderItem={(place) => <OrdenCard place={place} />}
    />
  )
}

const NOT_FOUND = 'No se encontraron resultados con ese criterio de búsqueda.'
