import { type SQL, sql } from 'drizzle-orm'
import { SQLiteAsyncDialect } from 'drizzle-orm/sqlite-core'

const dialect = new SQLiteAsyncDialect()

/**
 * A part of a query that is always the same, turned into text once. Otherwise drizzle puts it together each time a
 * screen draws, with its constants as parameters, for which SQLite plans the query anew. Never for anything that people
 * type: the values are written into the SQL.
 */
export const fixedSql = <T>(text: TemplateStringsArray, ...values: unknown[]): SQL<T> =>
  sql.raw(dialect.sqlToQuery(sql`(${sql(text, ...values)})`.inlineParams()).sql) as SQL<T>
