import { subSelect } from '../../database/query/subSelect'
import { productos } from '../../database/tables'
import { parseList } from '../../lib/json'
import type { LocationTree } from './locationTree'

/** For a query of products: the ids of their locations in all stores, as a JSON list. */
export const locationIds = subSelect<string>`
  select json_group_array(ubicacion_id) from (
    select ubicacion_id from producto_ubicaciones u
    where u.producto_id = ${productos.id} and u.is_deleted = 0 order by u.created_at, u.id)`

/** The paths of such locations. Those of other stores and deleted ones are not in the tree, and are left out. */
export const locationPaths = (ids: string, tree: LocationTree): string[] => [
  ...new Set((parseList<string>(ids) ?? []).map(tree.path).filter(Boolean)),
]

/** A path for little room: the shelf is what people look for, and the rooms around it give way: "… > Estante 1". */
export function endOfPath(path: string, most: number): string {
  let end = path
  while (end.length > most && end.includes(' > ')) end = end.slice(end.indexOf(' > ') + 3)
  return end === path ? path : `… > ${end}`
}
