import { getTableName } from 'drizzle-orm'
import { quote, type Schema, type TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import type { Statements } from '../file/statements'

// One device marks an order as arrived. Another one, which hasn't heard of that yet, marks it too.

/** The ids of the orders that were marked as arrived on this device, which the cloud doesn't know yet. */
export async function readArrivedHere(statements: Statements, { arrivals }: Schema): Promise<Set<Value>> {
  if (!arrivals) return new Set()
  const { state, arrived } = arrivals
  const table = getTableName(state.table)
  const orders = await statements.all(
    `select o.id from outbox o cross join ${quote(table)} d on d.id = o.id
     where o.tbl = ? and o.cols || ',' like '%,${state.name},%' and d.${quote(state.name)} = ? and d.is_deleted = 0`,
    [table, arrived],
  )
  return new Set(orders.map(([id]) => id!))
}

/**
 * Tells for which columns of an incoming row the earlier moment stays: those with the moment of an arrival that this device
 * has noted as well. With the later one, what was counted in between would be in stock twice.
 */
export function repeatedArrival(
  { arrivals, additions }: Schema,
  { name, columns }: TableFacts,
  arrivedHere: ReadonlySet<Value>,
): (row: Value[]) => readonly number[] {
  const moments = arrivals?.moments.filter(({ table }) => getTableName(table) === name) ?? []
  if (!arrivals || !moments.length || !arrivedHere.size) return () => []
  const place = (wanted: string | undefined) => columns.findIndex((column) => column.name === wanted)
  const places = moments.map((moment) => place(moment.name))
  if (getTableName(arrivals.state.table) === name) {
    const state = place(arrivals.state.name)
    return (row) => (arrivedHere.has(row[0]!) && row[state] === arrivals.arrived ? places : [])
  }
  const order = place(additions?.columns.find(({ table }) => getTableName(table) === name)?.name)
  return (row) => (arrivedHere.has(row[order]!) ? places : [])
}
