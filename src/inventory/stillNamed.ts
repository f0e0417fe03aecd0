import { type SQL, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../database'
import { selectIds } from '../database/query/selectIds'
import { freeId } from '../database/records/freeId'
import { newId } from '../lib/ids'

/** Where the ids of categories, subcategories, brands and shelves stand. */
const NAMED_IN = {
  productos: ['categoria_id', 'tipo_articulo_id', 'marca_id'],
  servicios: ['categoria_id', 'tipo_articulo_id', 'marca_id', 'ubicacion_id'],
  categorias_tipos_articulo: ['categoria_id', 'tipo_articulo_id'],
  categorias_marcas: ['categoria_id', 'marca_id'],
  producto_ubicaciones: ['ubicacion_id'],
  ubicaciones: ['parent_id'],
}
/** There they stand inside of a text. */
const LISTED_IN = {
  promociones_config: ['cond_targets', 'reward_targets'],
  metas_ventas: ['filtros_objetivo'],
}

const isNamedBy = (tables: Record<string, string[]>, condition: (column: SQL) => SQL) =>
  Object.entries(tables).flatMap(([table, columns]) =>
    columns.map(
      (column) =>
        sql`exists (select 1 from ${sql.raw(table)} where is_deleted = 0 and ${condition(sql.raw(column))})`,
    ),
  )

/**
 * Of some ids those that something still names: whatever was sorted under a category or lay on a shelf keeps its id when
 * it is deleted. One that is made again under the old name needs another, or it would have all that the old one had.
 */
export async function readStillNamed(reader: Reader, ids: readonly string[]): Promise<Set<string>> {
  if (!ids.length) return new Set()
  const conditions = [
    ...isNamedBy(NAMED_IN, (column) => sql`${column} = wanted.value`),
    ...isNamedBy(LISTED_IN, (column) => sql`instr(${column}, '"' || wanted.value || '"')`),
  ]
  const rows = await reader.values<[id: string]>(
    sql`select value from (${selectIds([...ids])}) wanted where ${sql.join(conditions, sql` or `)}`,
  )
  return new Set(rows.map(([id]) => id))
}

/** The id of a new one, by its derived id. */
export const unnamedId = async (tx: Tx, table: Parameters<typeof freeId>[1], derived: string) =>
  (await readStillNamed(tx, [derived])).size ? newId() : freeId(tx, table, derived)
