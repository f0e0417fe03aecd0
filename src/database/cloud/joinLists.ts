import { getTableName } from 'drizzle-orm'
import { parseList } from '../../lib/json'
import type { Schema, TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import type { Statements } from '../file/statements'

/** The lists of a record by their columns, as the cloud had them when this device last heard of the record. */
export type ListsBefore = Record<string, string | null>

/**
 * A JSON list that two devices have changed: with what either of them has added, and without what either has taken out.
 * `before` is the list that both began with.
 */
function joinLists(before: string | null | undefined, here: string, there: string): string {
  const [old, own, other] = [before, here, there].map((text) => {
    const items = parseList(text) ?? []
    return new Map(items.map((item) => [JSON.stringify(item), item]))
  }) as [Map<string, unknown>, Map<string, unknown>, Map<string, unknown>]
  const left = [...other].filter(([key]) => own.has(key) || !old.has(key))
  const added = [...own].filter(([key]) => !old.has(key) && !other.has(key))
  return JSON.stringify([...left, ...added].map(([, item]) => item))
}

const isList = (value: Value): value is string => typeof value === 'string' && parseList(value) !== undefined

/**
 * Notes the lists of incoming rows as those that the next join begins with. Otherwise what somebody takes out of a joined
 * list would come back with the next copy of the same row.
 */
export async function noteListsBefore(
  { run }: Statements,
  { lists = [] }: Schema,
  { name, columns }: TableFacts,
  incoming: readonly Value[][],
) {
  const names = lists
    .filter(({ column }) => getTableName(column.table) === name)
    .map(({ column }) => column.name)
  if (!names.length || !incoming.length) return
  const before = incoming.map((row) => [
    row[0],
    Object.fromEntries(names.map((list) => [list, row[columns.findIndex((column) => column.name === list)]])),
  ])
  await run(
    `update outbox set lists_before = row.value->>1 from json_each(?2) row where tbl = ?1 and outbox.id = row.value->>0`,
    [name, JSON.stringify(before)],
  )
}

/**
 * Gives the value of a list that was changed here and not sent yet, once the record comes from the cloud as well. `isSpared`
 * tells of a column by its place whether it was changed here.
 */
export function listJoiner({ lists = [] }: Schema, { name, columns }: TableFacts) {
  const place = (wanted: string | undefined) => columns.findIndex((column) => column.name === wanted)
  const declared = new Map(
    lists
      .filter(({ column }) => getTableName(column.table) === name)
      .map(({ column, kind }) => [place(column.name), { name: column.name, kind: place(kind?.name) }]),
  )
  return (
    index: number,
    own: Value[],
    row: Value[],
    before: ListsBefore,
    isSpared: (index: number) => boolean,
  ) => {
    const list = declared.get(index)
    const [here, there] = [own[index]!, row[index]!]
    if (!list || !isList(here) || !isList(there)) return here
    if (list.kind >= 0) {
      if (own[list.kind] !== row[list.kind]) return isSpared(list.kind) ? here : there
      // An empty list means all of them: joined with another one it would mean only those.
      if (!parseList(here)!.length || !parseList(there)!.length) return here
    }
    return joinLists(before[list.name], here, there)
  }
}
