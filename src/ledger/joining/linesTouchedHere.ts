import { sql } from 'drizzle-orm'
import { unsent } from '../../database/cloud/unsent'
import { movimientoProductos } from '../../database/tables'

const changed = sql`select id, parent_id from movimiento_productos where id in (${unsent(movimientoProductos)})`

/**
 * SQL that selects the ids of the lines that this phone has changed, and of those whose goods came back on them. Other
 * phones may have noted the same return, or changed what was sold.
 */
export const linesTouchedHere = sql`select id from (${changed})
  union select parent_id from (${changed}) where parent_id <> ''`
