import { type SQL, sql } from 'drizzle-orm'

/** A select of these ids, for `in (…)`. The whole list is one parameter: SQLite refuses queries with too many. */
export const selectIds = (ids: readonly string[]): SQL =>
  sql`select value from json_each(${JSON.stringify(ids)})`
