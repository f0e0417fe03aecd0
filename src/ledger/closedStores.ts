import { getTableName, type SQL, sql } from 'drizzle-orm'
import { useLive } from '../database'
import { type movimientos, type ordenesServicio, tiendas } from '../database/tables'

type TableOfStore = typeof movimientos | typeof ordenesServicio

/** The ids of closed stores that records of a table still name, as one JSON text. Finds each id through the index. */
const queryClosed = (table: TableOfStore): SQL<[ids: string][]> => {
  const next = (after: SQL) =>
    sql`(select min(tienda_id) from ${sql.identifier(getTableName(table))} where tienda_id > ${after})`
  return sql`with recursive named(id) as (
      select ${next(sql`''`)} union all select ${next(sql`named.id`)} from named where named.id is not null)
    select json_group_array(id) from named
    where id is not null and id not in (select id from ${tiendas} where is_deleted = 0)`
}

/**
 * The ids of a store and of all closed ones, for lists that also show the debts and repairs of closed stores. Missing
 * while loading.
 */
export function useWithClosedStores(tiendaId: string, table: TableOfStore): readonly string[] | undefined {
  const { data, error } = useLive(queryClosed(table))
  if (error) return [tiendaId]
  return data && [tiendaId, ...(JSON.parse(data[0]?.[0] ?? '[]') as string[])]
}
