import { subSelect } from '../../database/subSelect'
import { productos } from '../../database/tables'
import { parseList } from '../../lib/json'
import type { LocationTree } from './locationTree'

/** For a query of products: the ids of their locations in all stores, as a JSON list. */
export const locationIds = subSelect<string>`
  select json_group_array(ubicacion_id) from (
    select ubicacion_id from producto_ubicaciones u
    where u.producto_id = ${productos.id} and u.is_deleted = 0 order by u.created_at, u.id)`

/** The same as people read them. Locations of other stores and deleted ones are left out: the tree doesn't know them. */
export const locationPaths = (ids: string, tree: LocationTree): string[] => [
  ...new Set((parseList<string>(ids) ?? []).map(tree.path).filter(Boolean)),
]
