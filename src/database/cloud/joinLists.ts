import { getTableName } from 'drizzle-orm'
import { parseList } from '../../lib/json'
import type { Schema, TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import type { ValuesBefore } from './valuesBefore'

/**
 * A JSON list that two devices have changed: with what either of them has added, and without what either has taken out.
 * `before` is the list that both began with.
 */
function joinLists(before: Value | undefined, here: string, there: string): string {
  const [old, own, other] = [before, here, there].map((text) => {
    const items = parseList(String(text ?? '')) ?? []
    return new Map(items.map((item) => [JSON.stringify(item), item]))
  }) as [Map<string, unknown>, Map<string, unknown>, Map<string, unknown>]
  const left = [...other].filter(([key]) => own.has(key) || !old.has(key))
  const added = [...own].filter(([key]) => !old.has(key) && !other.has(key))
  return JSON.stringify([...left, ...added].map(([, item]) => item))
}

const isList = (value: Value): value is string => typeof value === 'string' && parseList(value) !== undefined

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
    before: ValuesBefore,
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
