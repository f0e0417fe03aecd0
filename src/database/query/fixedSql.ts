import { type SQL, sql } from 'drizzle-orm'
import { SQLiteAsyncDialect } from 'drizzle-orm/sqlite-core'

const dialect = new SQLiteAsyncDialect()

/**
 * A value or condition that is the same in each query, put together once. Otherwise drizzle does so out of all its parts
 * each time a screen draws, and its constants are parameters, for which SQLite plans the query anew. Only for what the app
 * itself says, never for what people type.
 */
export const fixedSql = <T>(text: TemplateStringsArray, ...values: unknown[]): SQL<T> =>
  sql.raw(dialect.sqlToQuery(sql`(${sql(text, ...values)})`.inlineParams()).sql) as SQL<T>
