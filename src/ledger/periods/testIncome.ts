import { sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { centsOf } from '../centsOf'
import { type IncomeScope, incomeIn } from './income'

/** What customers paid in the period, less what they got back. */
export async function readIncome(reader: Reader, scope: IncomeScope): Promise<number> {
  const [row] = await reader.values<[cents: number]>(
    sql`${incomeIn(scope)} select total(${centsOf(sql`amount`)}) from ingresos`,
  )
  return (row?.[0] ?? 0) / 100
}
