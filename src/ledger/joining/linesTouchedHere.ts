import { sql } from 'drizzle-orm'
import { unsent } from '../../database/cloud/unsent'
import { movimientoProductos } from '../../database/tables'

/**
 * SQL that selects the ids of the lines that this phone has changed, and of those whose goods came back on them. Other
 * phones may have noted the same return, or changed what was sold.
 */
export const linesTouchedHere = sql`
  with here as (select id, parent_id from movimiento_productos where id in (${unsent(movimientoProductos)}))
  select id from here union select parent_id from here where parent_id <> ''`
