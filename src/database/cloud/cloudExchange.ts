import { type ColumnFacts, quote, type Schema, type TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import { bringBack, findMissed } from '../file/lateAdditions'
import type { Statements } from '../file/statements'
import { insertOnce, upsertRows } from '../records/upsert'

/** A record as the cloud has it, by the names of its columns. */
export type CloudRow = Record<string, unknown>

const IDS = '(select value from json_each(?))'

/** Stores what the cloud sent, without noting it as changed here, and spares what this device has not sent yet. */
export async function receiveInto(
  statements: Statements,
  schema: Schema,
  tables: ReadonlyMap<string, TableFacts>,
  rows: Record<string, CloudRow[]>,
  deleted: Record<string, string[]>,
) {
  const missed: Value[] = []
  await statements.run('update sync_state set receiving = 1')
  for (const [name, records] of Object.entries(rows)) {
    const table = tables.get(name)
    if (!table) continue
    const incoming = records
      .filter(hasId)
      .map((record) => table.columns.map((column) => clean(record[column.name], column)))
    missed.push(...(await findMissed(statements, schema, table, incoming)))
    const { rows, madeHere } = await spareUnsent(statements, schema, table, incoming)
    await upsertRows(statements, table, rows)
    await joinMade(statements, table, madeHere)
  }
  for (const [name, ids] of Object.entries(deleted)) {
    const table = tables.get(name)
    if (!table || ids.length === 0) continue
    const revived = await readRevived(statements, table, ids)
    const toNew = `update outbox set cols = '*' where tbl = ? and id in ${IDS}`
    if (revived.size) await statements.run(toNew, [name, JSON.stringify([...revived])])
    const list = JSON.stringify(ids.filter((id) => !revived.has(id)))
    await statements.run(`delete from ${quote(name)} where id in ${IDS}`, [list])
    await statements.run(`delete from outbox where tbl = ? and id in ${IDS}`, [name, list])
    await statements.run(`delete from old_records where tbl = ? and id in ${IDS}`, [name, list])
  }
  await statements.run('update sync_state set receiving = 0')
  await bringBack(statements, schema, missed)
}

/** Records that this device has made, or brought back, since they were deleted: they live, and go as new ones. */
async function readRevived(statements: Statements, { name, columns }: TableFacts, ids: string[]) {
  if (!columns.some((column) => column.name === 'is_deleted')) return new Set<Value>()
  const rows = await statements.all(
    `select id from outbox where tbl = ? and id in ${IDS}
     and (cols || ',' like '%,is_deleted,%' or cols = '*')
     and id in (select id from ${quote(name)} where is_deleted = 0)`,
    [name, JSON.stringify(ids)],
  )
  return new Set(rows.map(([id]) => id!))
}

const hasId = (record: CloudRow) => typeof record?.id === 'string' && record.id !== ''

/** Whatever the cloud holds, the column gets a value of its type: one odd record must not stop all others. */
function clean(value: unknown, { type, isBoolean, fallback }: ColumnFacts): Value {
  if (isBoolean) return [true, false, 1, 0].some((known) => known === value) ? Number(value) : fallback
  if (type === 'text') return typeof value === 'string' ? value : fallback
  return typeof value === 'number' && Math.abs(value) <= MOST ? value : fallback
}

/** The end of the year 9999: neither money nor goods come near it, and no page can show a time that `Date` doesn't know. */
const MOST = Date.UTC(10_000, 0) - 1

/** What the outbox says of a record. */
interface Unsent {
  /** Of a record that others may have made too: made here, or completed here with what theirs lacked. */
  isShared: boolean
  /** Columns that were changed here, '*' for a new record, '-' for a deleted one. */
  columns: string[]
  /** Those of them that only this device has changed. */
  edited: string[]
}

/**
 * Gives incoming rows this device's values for what is in the outbox, and leaves out records deleted here. `madeHere`
 * are records of this device that another one has made as well.
 */
async function spareUnsent(
  statements: Statements,
  { typed }: Schema,
  table: TableFacts,
  incoming: Value[][],
) {
  const unsent = await readUnsent(statements, table, incoming)
  const madeHere: Value[][] = []
  if (unsent.size === 0) return { rows: incoming, madeHere }
  const stored = await readRows(statements, table, [...unsent.keys()])
  const placeOf = (wanted: string) => table.columns.findIndex(({ name }) => name === wanted)
  const updatedAt = placeOf('updated_at')
  const typedColumns =
    typed?.at.table === table.declaration ? [typed.at, ...typed.columns].map(({ name }) => name) : []
  const typedAt = placeOf(typedColumns[0] ?? '')
  const rows = incoming.flatMap((row) => {
    const changes = unsent.get(row[0]!)
    if (!changes) return [row]
    const own = stored.get(row[0]!)
    const { isShared, columns, edited } = changes
    // Whoever deletes a record and makes it again means the new one.
    if (!own || (columns.includes('*') && columns.includes('-'))) return []
    const isJoined = isShared && !edited.includes('is_deleted')
    if (isJoined) madeHere.push(own)
    // Of a record that tells when it was changed, like a till, the latest state counts and not the last to be sent.
    if (Number(row[updatedAt]) > Number(own[updatedAt])) return [row]
    const isTypedLater = Number(row[typedAt]) > Number(own[typedAt])
    const spared = (isJoined ? edited : columns).filter(
      (name) => !(isTypedLater && typedColumns.includes(name)),
    )
    return [row.map((value, index) => (spared.includes(table.columns[index]!.name) ? own[index]! : value))]
  })
  return { rows, madeHere }
}

async function readUnsent(statements: Statements, table: TableFacts, incoming: Value[][]) {
  const entries = await statements.all(
    `select id, cols, is_shared or cols = '*' from outbox where tbl = ? and id in ${IDS}`,
    [table.name, JSON.stringify(incoming.map(([id]) => id))],
  )
  const unsent = new Map<Value, Unsent>()
  for (const [id, cols, isShared] of entries) {
    const changes = unsent.get(id!) ?? { isShared: false, columns: [], edited: [] }
    const columns = String(cols).split(',')
    changes.columns.push(...columns)
    if (isShared) changes.isShared = true
    else changes.edited.push(...columns)
    unsent.set(id!, changes)
  }
  return unsent
}

/** Makes records once more on top of those that came, so that only what this changes is sent. */
async function joinMade(statements: Statements, table: TableFacts, made: Value[][]) {
  if (made.length === 0) return
  const ids = JSON.stringify(made.map(([id]) => id))
  await statements.run(`delete from outbox where tbl = ? and (is_shared or cols = '*') and id in ${IDS}`, [
    table.name,
    ids,
  ])
  const isDeleted = table.columns.findIndex(({ name }) => name === 'is_deleted')
  await statements.run('update sync_state set receiving = 0')
  await insertOnce(
    statements,
    table,
    made.filter((row) => !row[isDeleted]),
  )
  await statements.run('update sync_state set receiving = 1')
}

/** Rows by their ids, as the values of the table's columns. */
export async function readRows(statements: Statements, { name, columns }: TableFacts, ids: Value[]) {
  const rows = await statements.all(
    `select ${columns.map((column) => quote(column.name)).join(', ')} from ${quote(name)} where id in ${IDS}`,
    [JSON.stringify(ids)],
  )
  return new Map(rows.map((row) => [row[0]!, row]))
}
