import type { Driver, Value } from '../file/driver'

const LIMIT = ' limit ?'

/**
 * A driver that writes the limit of a query into its text. SQLite's plan depends on the limit: if it is a parameter,
 * SQLite plans a prepared statement anew at each run, which can take longer than reading the rows.
 */
export const withPlainLimits = (driver: Driver): Driver => ({
  ...driver,
  all: (sql, params = []) => driver.all(...toPlain(sql, params)),
})

function toPlain(sql: string, params: Value[]): [string, Value[]] {
  const limit = params.at(-1)
  if (!Number.isSafeInteger(limit) || !sql.endsWith(LIMIT)) return [sql, params]
  return [sql.slice(0, -1) + limit, params.slice(0, -1)]
}
