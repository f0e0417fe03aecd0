import { queryClientes } from '../../customers/clientes/clientesQueries'
import { useLive } from '../../database'
import type { Producto } from '../../database/tables'
import { queryCatalogue } from '../../inventory/catalogue/queryCatalogue'
import { queryClasses } from '../../inventory/clasificacion/classQueries'
import { findIn } from '../../lib/text'
import { usePermissions } from '../../session/business/permissions'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { useSettled } from '../../ui'

export type TargetType = 'product' | 'brand' | 'category'

export interface Hit {
  id: string
  nombre: string
  detalle?: string
  /** The word on its badge. */
  kind: string
  /** Set where the hit is a product with variants. */
  producto?: Producto
}

const MOST = 50

/** Hits of a search for targets. Each kind has its own query, so that a late answer can't show up under another kind. */
export function useHits(type: TargetType, search: string): Hit[] {
  const text = useSettled(search).trim()
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId) ?? ''
  const isSearching = text !== '' && search.trim() !== ''
  const items = useLive(
    isSearching && type === 'product'
      ? queryCatalogue({ text, tiendaId: null, services: true, limit: MOST })
      : undefined,
  )
  const classes = useLive(
    isSearching && type !== 'product'
      ? queryClasses(type === 'brand' ? 'marcas' : 'categorias', ownerId)
      : undefined,
  )
  if (type !== 'product') {
    const kind = type === 'brand' ? 'Marca' : 'Categoría'
    const found = findIn(classes.data ?? [], text, ({ nombre }) => [nombre])
    return found.slice(0, MOST).map((row) => ({ ...row, kind }))
  }
  return (items.data ?? []).map(({ id, producto, servicio, variantes }) => ({
    id,
    nombre: (producto ?? servicio).nombre,
    kind: servicio ? 'Servicio' : variantes ? 'Producto (con variantes)' : 'Producto',
    producto: producto && variantes ? producto : undefined,
  }))
}

export function useClientHits(search: string): Hit[] {
  const { clientes_ver } = usePermissions()
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId) ?? ''
  const { data = [] } = useLive(search.trim() ? queryClientes(ownerId, search).limit(MOST) : undefined, {
    keep: true,
  })
  return (search.trim() ? data : []).map(({ id, nombre, telefono }) => ({
    id,
    nombre,
    detalle: (clientes_ver && telefono) || undefined,
    kind: 'Cliente',
  }))
}
