import { type SQL, sql } from 'drizzle-orm'

/** A select of these ids, for `in (…)`: a list of any length is one parameter, of which SQLite takes only so many. */
export const selectIds = (ids: readonly string[]): SQL =>
  sql`select value from json_each(${JSON.stringify(ids)})`
