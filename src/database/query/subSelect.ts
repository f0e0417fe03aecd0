import { type SQL, sql } from 'drizzle-orm'

/**
 * A value from another table as part of a `select({…})`. In a select over one table drizzle drops the table's name from
 * the columns of a plain `sql` text: a sub-select then compares with its own `id`, and finds nothing or the wrong row.
 */
export const subSelect = <T>(text: TemplateStringsArray, ...values: unknown[]): SQL<T> =>
  sql<T>`(${sql(text, ...values)})`
