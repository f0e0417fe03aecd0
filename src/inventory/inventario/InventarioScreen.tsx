import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useCallback, useMemo, useState } from 'react'
import type { Routes, StockFilter } from '../../lib/routes'
import { Allowed } from '../../session/business/Allowed'
import { usePermissions } from '../../session/business/permissions'
import { useWorkplace, type Workplace } from '../../session/business/workplace'
import { useActiveStoreLabel } from '../../session/tiendas/tiendasQueries'
import { ListScreen, MoreMenu, SecondAction } from '../../ui'
import { navigate, openMenu, type ScreenProps } from '../../ui/navigation'
import { AddItemButton } from '../add/AddItemButton'
import { GroupVariantsModal } from '../GroupVariantsModal'
import { AsignarUbicacionModal } from '../ubicaciones/AsignarUbicacionModal'
import { GroupingBar } from './GroupingBar'
import { InventarioFilters } from './InventarioFilters'
import { type Card, readToGroup } from './inventarioQueries'
import { type CardSettings, ProductoCard } from './ProductoCard'
import { useGrouping } from './useGrouping'
import { useInventarioLogic } from './useInventarioLogic'

/** The catalogue with the stock of the active store: to find, to place and to sort what the shop sells. */
export function InventarioScreen({ route }: ScreenProps<'Inventario'>) {
  const place = useWorkplace()
  const filter = route.params?.filter
  // A filter that the home page opens begins with an empty search. When the filter is taken away the search stays.
  const [visit, setVisit] = useState({ filter, count: 0 })
  if (filter !== visit.filter) setVisit({ filter, count: visit.count + (filter ? 1 : 0) })
  return (
    <Allowed
      anyOf={['productos_ver']}
      title="Inventario"
      icon="package-variant-remove"
      text="No tienes permisos suficientes en tu perfil para ver el inventario y catálogo de productos."
      inStore
    >
      {/* Another store has other shelves: everything begins anew. */}
      {place && <Inventario key={`${place.tiendaId} ${visit.count}`} place={place} stockFilter={filter} />}
    </Allowed>
  )
}

interface InventarioProps {
  place: Workplace
  stockFilter?: StockFilter
}

function Inventario({ place: { ownerId, tiendaId }, stockFilter }: InventarioProps) {
  const logic = useInventarioLogic({ ownerId, tiendaId }, stockFilter)
  const { productos, searchTerm, chosen, choose, tree, filters, isLibreriaType } = logic
  const { productos_editar: canEdit, precios_compra_ver: canSeeCosts } = usePermissions()
  const grouping = useGrouping(productos.data ?? [])
  const [grouped, setGrouped] = useState<Awaited<ReturnType<typeof readToGroup>>>()
  const [isAssigning, setAssigning] = useState(false)
  const { isExpanded, toggle } = useExpansion(logic)
  const settings = useMemo(
    (): CardSettings => ({ tiendaId, tree, filters, canEdit, canSeeCosts }),
    [tiendaId, tree, filters, canEdit, canSeeCosts],
  )
  const navigation = useNavigation<NavigationProp<Routes, 'Inventario'>>()
  const searchAll = () => {
    logic.clearChosen()
    navigation.setParams({ filter: undefined })
  }
  const isNarrowed = searchTerm !== '' || [stockFilter, ...Object.values(chosen)].some(Boolean)
  return (
    <>
      <ListScreen
        title="Inventario"
        subtitle={useActiveStoreLabel()}
        onMenu={openMenu}
        right={
          canEdit && (
            <MoreMenu
              items={[
                {
                  label: 'Asignar Ubicación',
                  icon: 'map-marker-multiple',
                  onPress: () => setAssigning(true),
                },
                { label: 'Agrupar como variantes', icon: 'layers-plus', onPress: grouping.start },
              ]}
            />
          )
        }
        search={{
          value: searchTerm,
          onChangeText: logic.setSearchTerm,
          placeholder: 'Buscar por nombre, descripcion o codigo...',
          onScan: () => navigate('BarcodeScannerModal'),
        }}
        filters={
          <InventarioFilters
            ownerId={ownerId}
            chosen={chosen}
            choose={choose}
            tree={tree}
            isLibreriaType={isLibreriaType}
            stockFilter={stockFilter}
          />
        }
        read={productos}
        empty={
          logic.isHidden
            ? {
                icon: 'filter-outline',
                title: 'Oculto por un filtro',
                text: 'Lo que buscas está en tu inventario, pero no entre lo que elegiste.',
                children: <SecondAction color="primary" label="Buscar en todo" onPress={searchAll} />,
              }
            : isNarrowed
              ? {
                  icon: 'magnify',
                  title: 'No se encontraron resultados',
                  text: 'No hay productos que coincidan con tu búsqueda.',
                }
              : {
                  icon: 'package-variant-closed',
                  title: 'Tu inventario está vacío',
                  text: "Presiona el botón '+' para añadir tu primer producto.",
                }
        }
        floating={!grouping.selection && <AddItemButton />}
        foot={
          grouping.selection && (
            <GroupingBar
              count={grouping.counted.length}
              onCancel={grouping.stop}
              onGroup={async () => setGrouped(await readToGroup(grouping.counted))}
            />
          )
        }
        cards
        full
        columns={2}
        isFullWidth={isExpanded}
        // Not the filters themselves: they are new whenever a shelf was changed somewhere.
        topKey={[filters.text, ...Object.values(chosen)].join()}
        renderItem={(place) => (
          <ProductoCard
            place={place}
            settings={settings}
            isExpanded={isExpanded(place)}
            onToggleExpand={toggle}
            onPress={openItem}
            onEditVariant={editVariant}
            isSelected={grouping.selection?.has(place.id)}
            onSelect={grouping.toggle}
          />
        )}
      />
      {isAssigning && (
        <AsignarUbicacionModal ownerId={ownerId} tree={tree} onClose={() => setAssigning(false)} />
      )}
      {grouped && (
        <GroupVariantsModal
          selectedProducts={grouped}
          onSuccess={grouping.stop}
          onClose={() => setGrouped(undefined)}
        />
      )}
    </>
  )
}

function openItem({ id, producto }: Card) {
  if (!producto) navigate('Producto', { productoId: id, isService: true })
  else if (producto.isKit) navigate('CrearKit', { kitId: id })
  else navigate('PreviewProductModal', { productoId: id })
}

const editVariant = (productoId: string) => navigate('Producto', { productoId, editMode: true })

/** Which products show their variants: those that somebody opened, and those found through them. */
function useExpansion(logic: ReturnType<typeof useInventarioLogic>) {
  const { searchTerm, parentIdsWithMatchingChildren, filters } = logic
  const { text } = filters
  const [toggled, setToggled] = useState<Record<string, { isExpanded: boolean; text: string }>>({})
  const toggle = useCallback(
    (id: string, isExpanded: boolean) => setToggled((before) => ({ ...before, [id]: { isExpanded, text } })),
    [text],
  )
  // By the text as typed: once that is gone the cards close, before the list is read again.
  const found = searchTerm === '' && !filters.stock ? undefined : parentIdsWithMatchingChildren
  const isExpanded = useCallback(
    ({ id }: { id: string }) => {
      const isHit = found?.has(id) ?? false
      const own = toggled[id]
      // What was closed during one search opens again in the next.
      return own && (!isHit || own.text === text) ? own.isExpanded : isHit
    },
    [found, toggled, text],
  )
  return { isExpanded, toggle }
}
