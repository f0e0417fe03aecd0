import { getTableName, type SQL, sql } from 'drizzle-orm'
import { useLive } from '../database'
import { type movimientos, type ordenesServicio, tiendas } from '../database/tables'

type Kept = typeof movimientos | typeof ordenesServicio

/** The stores that records still name though they were closed, as one text. The index is asked for each name in turn. */
const queryClosed = (table: Kept): SQL<[ids: string][]> => {
  const next = (after: SQL) =>
    sql`(select min(tienda_id) from ${sql.identifier(getTableName(table))} where tienda_id > ${after})`
  return sql`with recursive named(id) as (
      select ${next(sql`''`)} union all select ${next(sql`named.id`)} from named where named.id is not null)
    select json_group_array(id) from named
    where id is not null and id not in (select id from ${tiendas} where is_deleted = 0)`
}

/**
 * A store, and all that were closed: who owes something or waits for his device must not vanish with one. Missing until
 * it is known.
 */
export function useWithClosedStores(tiendaId: string, table: Kept): readonly string[] | undefined {
  const { data, error } = useLive(queryClosed(table))
  if (error) return [tiendaId]
  return data && [tiendaId, ...(JSON.parse(data[0]?.[0] ?? '[]') as string[])]
}
