import { type SQL, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../database'
import { selectIds } from '../database/query/selectIds'
import { freeId } from '../database/records/freeId'
import { newId } from '../lib/ids'

/** The columns that hold the id of a category, subcategory, brand or shelf. */
const ID_COLUMNS = {
  productos: ['categoria_id', 'tipo_articulo_id', 'marca_id'],
  servicios: ['categoria_id', 'tipo_articulo_id', 'marca_id', 'ubicacion_id'],
  categorias_tipos_articulo: ['categoria_id', 'tipo_articulo_id'],
  categorias_marcas: ['categoria_id', 'marca_id'],
  producto_ubicaciones: ['ubicacion_id'],
  ubicaciones: ['parent_id'],
}
/** The columns that hold such ids inside of a text. */
const TEXT_COLUMNS = {
  promociones_config: ['cond_targets', 'reward_targets'],
  metas_ventas: ['filtros_objetivo'],
}

const isFoundIn = (tables: Record<string, string[]>, condition: (column: SQL) => SQL) =>
  Object.entries(tables).flatMap(([table, columns]) =>
    columns.map(
      (column) =>
        sql`exists (select 1 from ${sql.raw(table)} where is_deleted = 0 and ${condition(sql.raw(column))})`,
    ),
  )

/**
 * Those of the ids that some record still refers to. Products keep the id of a category or shelf that is deleted. A new one
 * of the same name must not get that id, or it would begin with all products of the old one.
 */
export async function readIdsInUse(reader: Reader, ids: readonly string[]): Promise<Set<string>> {
  if (!ids.length) return new Set()
  const conditions = [
    ...isFoundIn(ID_COLUMNS, (column) => sql`${column} = wanted.value`),
    ...isFoundIn(TEXT_COLUMNS, (column) => sql`instr(${column}, '"' || wanted.value || '"')`),
  ]
  const rows = await reader.values<[id: string]>(
    sql`select value from (${selectIds([...ids])}) wanted where ${sql.join(conditions, sql` or `)}`,
  )
  return new Set(rows.map(([id]) => id))
}

/** The id of a new category, subcategory, brand or shelf: the derived one, unless it is in use. */
export const unusedId = async (tx: Tx, table: Parameters<typeof freeId>[1], derived: string) =>
  (await readIdsInUse(tx, [derived])).size ? newId() : freeId(tx, table, derived)
