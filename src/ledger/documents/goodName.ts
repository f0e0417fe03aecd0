import { type SQL, sql } from 'drizzle-orm'
import { ReturnLineKind } from '../../database/tables'

/**
 * What the good of a line is called, for queries that join its product `p` and its service `s`. What a return says about
 * the fate of its goods is no name.
 */
export function goodName(table: string): SQL<string> {
  const line = sql.raw(table)
  return sql`coalesce(nullif(p.nombre, ''), nullif(s.nombre, ''),
    iif(${line}.nombre_manual in ${Object.values(ReturnLineKind)}, null, nullif(trim(${line}.nombre_manual), '')),
    iif(ifnull(${line}.producto_id, '') = '', 'Concepto Libre', iif(s.id is null, 'Producto', 'Servicio')))`
}
