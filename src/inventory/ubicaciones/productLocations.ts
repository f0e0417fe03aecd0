import { type SQL, sql } from 'drizzle-orm'
import { subSelect } from '../../database/query/subSelect'
import { productos } from '../../database/tables'
import { parseList } from '../../lib/json'
import type { LocationTree } from './locationTree'

/** For a query of products: the ids of their locations in all stores, as a JSON list. */
export const locationIds = subSelect<string>`
  select json_group_array(ubicacion_id) from (
    select ubicacion_id from producto_ubicaciones u
    where u.producto_id = ${productos.id} and u.is_deleted = 0 order by u.created_at, u.id)`

/**
 * SQL for the variants that lie beside some products, on the given locations: they go along when their product is moved, and stay
 * on their other shelves. It selects the id of each and that of its link to the location. Both parameters are selects of ids.
 */
export const variantsBeside = (productos: SQL, ubicaciones: SQL): SQL => sql`
  select v.id, own.id from productos v
  cross join producto_ubicaciones own on own.producto_id = v.id and own.is_deleted = 0
  where v.parent_id in (${productos}) and v.is_deleted = 0 and own.ubicacion_id in (${ubicaciones}) and exists (
    select 1 from producto_ubicaciones place
    where place.producto_id = v.parent_id and place.ubicacion_id = own.ubicacion_id and place.is_deleted = 0)`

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
