import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'

/** `toCents` inside a query. */
export const centsOf = (amount: SQLWrapper): SQL<number> => sql`round(${amount} * 100 + 1e-6)`
