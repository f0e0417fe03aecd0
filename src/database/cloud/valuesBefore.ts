import { getTableName } from 'drizzle-orm'
import type { Schema, TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import type { Statements } from '../file/statements'

/** Values of a record by their columns, as the cloud had them when this device last heard of the record. */
export type ValuesBefore = Record<string, Value>

/** The columns whose values the outbox keeps as they were before a change: joining two changes takes what both began with. */
export const columnsWithBefore = (
  { lists = [], handovers, latestByOutbox = [], earliest = [] }: Schema,
  { name }: TableFacts,
): string[] =>
  [...lists.map(({ column }) => column), ...(handovers?.columns ?? []), ...latestByOutbox, ...earliest]
    .filter(({ table }) => getTableName(table) === name)
    .map((column) => column.name)

/**
 * Notes the values of incoming rows as those that the next join begins with. Otherwise what somebody takes out of a joined
 * list would come back with the next copy of the same row.
 */
export async function noteValuesBefore(
  { run }: Statements,
  schema: Schema,
  table: TableFacts,
  incoming: readonly Value[][],
) {
  const names = columnsWithBefore(schema, table)
  if (!names.length || !incoming.length) return
  const places = names.map((wanted) => table.columns.findIndex(({ name }) => name === wanted))
  const before = incoming.map((row) => [
    row[0],
    Object.fromEntries(names.map((name, index) => [name, row[places[index]!]])),
  ])
  // An "update" would go through all these rows for each change that waits to be sent. The "cross join" looks each row up once.
  await run(
    `insert into outbox (seq, values_before)
     select o.seq, row.value->>1 from json_each(?2) row cross join outbox o on o.tbl = ?1 and o.id = row.value->>0 where true
     on conflict (seq) do update set values_before = excluded.values_before`,
    [table.name, JSON.stringify(before)],
  )
}
