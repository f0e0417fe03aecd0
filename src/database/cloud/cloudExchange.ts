import { canBeInId } from '../../lib/ids'
import { parseObject } from '../../lib/json'
import { type ColumnFacts, quote, type Schema, type TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import type { Statements } from '../file/statements'
import { insertOnce, upsertRows } from '../records/upsert'
import { readArrivedHere, repeatedArrival } from './arrivals'
import { withoutTimesAhead } from './clockColumns'
import { keepVersions, type Versions, versionReader } from './handovers'
import { listJoiner } from './joinLists'
import { bringBack, findMissed } from './lateAdditions'
import { yieldToLater } from './latestValues'
import { noteValuesBefore, type ValuesBefore } from './valuesBefore'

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
  const arrivedHere = await readArrivedHere(statements, schema)
  const missed: Value[] = []
  await statements.run('update sync_state set receiving = 1')
  for (const [name, records] of Object.entries(rows)) {
    const table = tables.get(name)
    if (!table) continue
    const found = records.filter(hasId).map((record) => withoutTimesAhead(name, record))
    const incoming = found.map((record) =>
      table.columns.map((column) => toColumnValue(record[column.name], column)),
    )
    await yieldToLater(statements, schema, table, found, incoming)
    missed.push(...(await findMissed(statements, schema, table, incoming)))
    const { rows, madeHere, versions } = await keepUnsentValues(
      statements,
      schema,
      table,
      incoming,
      arrivedHere,
    )
    missed.push(...versions.filter(({ isMissed }) => isMissed).map(({ id }) => id))
    await keepVersions(statements, versions)
    await noteValuesBefore(statements, schema, table, incoming)
    await upsertRows(statements, table, rows)
    await mergeMadeHere(statements, table, madeHere)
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

/**
 * The ids of records that the cloud reports as deleted, but that this device has made again or restored since. They are
 * kept here, and sent as new records.
 */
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

const hasId = (record: CloudRow) => typeof record?.id === 'string' && record.id !== '' && canBeInId(record.id)

/**
 * A value from the cloud if it has the column's type, else the column's default: one bad record must not stop the
 * others. Nor may a text that can't be the id of a record name one. Beto, who has no rights in Ana's shop, makes "x/y" a part of
 * her coffee: with each sale she would make a line whose id the cloud refuses.
 */
function toColumnValue(value: unknown, { type, isBoolean, isTime, isId, fallback }: ColumnFacts): Value {
  if (isBoolean) return [true, false, 1, 0].some((known) => known === value) ? Number(value) : fallback
  if (type === 'text') return typeof value === 'string' && (!isId || canBeInId(value)) ? value : fallback
  const isPossible = typeof value === 'number' && Math.abs(value) <= LARGEST_NUMBER && !(isTime && value < 0)
  return isPossible ? value : fallback
}

/**
 * The end of the year 9999 as a time. Larger numbers are mistakes: no amount of money comes near, and `Date` fails on
 * them.
 */
const LARGEST_NUMBER = Date.UTC(10_000, 0) - 1

/** What the outbox has noted about a record: changes made here that the cloud doesn't have yet. */
interface Unsent {
  /** Other devices may have made the same record (see `insertOnce`). */
  isShared: boolean
  /** The changed columns, '*' for a new record, '-' for a deleted one. */
  columns: string[]
  /** The columns that somebody has changed on this device, without what `insertOnce` has filled in. */
  edited: string[]
  valuesBefore: ValuesBefore
}

/**
 * The `rows` of the cloud as this device stores them: what was changed or deleted here, and isn't sent yet, stays so. Beside
 * them it gives what the app needs to join the changes of two devices: `madeHere`, this device's version of each record that
 * another one has made, too, and `versions`, both versions of each document of which they say different things.
 */
async function keepUnsentValues(
  statements: Statements,
  schema: Schema,
  table: TableFacts,
  incoming: Value[][],
  arrivedHere: ReadonlySet<Value>,
) {
  const { latestByColumn, earliest = [] } = schema
  const repeatedIn = repeatedArrival(schema, table, arrivedHere)
  const joinList = listJoiner(schema, table)
  const readVersions = versionReader(schema, table)
  const unsent = await readUnsent(statements, table, incoming)
  const madeHere: Value[][] = []
  const versions: Versions[] = []
  if (unsent.size === 0) return { rows: incoming, madeHere, versions }
  const stored = await readRows(statements, table, [...unsent.keys()])
  const placeOf = (wanted: string) => table.columns.findIndex(({ name }) => name === wanted)
  const updatedAt = placeOf('updated_at')
  const typedColumns =
    latestByColumn?.at.table === table.declaration
      ? [latestByColumn.at, ...latestByColumn.columns].map(({ name }) => name)
      : []
  const typedAt = placeOf(typedColumns[0] ?? '')
  const onceOnly = earliest.flatMap((column) =>
    column.table === table.declaration ? placeOf(column.name) : [],
  )
  const rows = incoming.flatMap((row) => {
    const changes = unsent.get(row[0]!)
    if (!changes) return [row]
    const own = stored.get(row[0]!)
    const { isShared, columns, edited, valuesBefore } = changes
    // Deleted here, or deleted and made again: the record of the cloud is outdated.
    if (!own || (columns.includes('*') && columns.includes('-'))) return []
    const both = readVersions(own, row, valuesBefore)
    if (both) versions.push(both)
    const isJoined = isShared && !edited.includes('is_deleted')
    if (isJoined) madeHere.push(own)
    // Records with an `updated_at`, like a till, keep their latest state, whichever device sends last.
    if (Number(row[updatedAt]) > Number(own[updatedAt])) return [row]
    const isTypedLater = Number(row[typedAt]) > Number(own[typedAt])
    const spared = (isJoined ? edited : columns).filter(
      (name) => !(isTypedLater && typedColumns.includes(name)),
    )
    const isSpared = (index: number) => spared.includes(table.columns[index]!.name)
    const hasHappenedThere = (index: number) => row[index] !== valuesBefore[table.columns[index]!.name]
    const repeated = [...repeatedIn(row), ...onceOnly.filter(hasHappenedThere)]
    return [
      row.map((value, index) => {
        if (!isSpared(index)) return value
        const isEarlier = repeated.includes(index) && value !== null && Number(value) < Number(own[index])
        return isEarlier ? value : joinList(index, own, row, valuesBefore, isSpared)
      }),
    ]
  })
  return { rows, madeHere, versions }
}

async function readUnsent(statements: Statements, table: TableFacts, incoming: Value[][]) {
  const entries = await statements.all(
    `select id, cols, is_shared or cols = '*', values_before from outbox where tbl = ? and id in ${IDS} order by seq`,
    [table.name, JSON.stringify(incoming.map(([id]) => id))],
  )
  const unsent = new Map<Value, Unsent>()
  for (const [id, cols, isShared, values] of entries) {
    const changes = unsent.get(id!) ?? { isShared: false, columns: [], edited: [], valuesBefore: {} }
    const columns = String(cols).split(',')
    // The first entry that changed a column holds what it was in the cloud.
    const before = Object.entries(parseObject(String(values ?? ''))).filter(([name]) =>
      columns.includes(name),
    )
    changes.valuesBefore = { ...Object.fromEntries(before), ...changes.valuesBefore } as ValuesBefore
    changes.columns.push(...columns)
    if (isShared) changes.isShared = true
    else changes.edited.push(...columns)
    unsent.set(id!, changes)
  }
  return unsent
}

/** Merges this device's versions into records that also came from the cloud. Only what the merge changes is sent. */
async function mergeMadeHere(statements: Statements, table: TableFacts, made: Value[][]) {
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

/** The stored rows of these ids: a map from id to the values of the table's columns. */
export async function readRows(statements: Statements, { name, columns }: TableFacts, ids: Value[]) {
  const rows = await statements.all(
    `select ${columns.map((column) => quote(column.name)).join(', ')} from ${quote(name)} where id in ${IDS}`,
    [JSON.stringify(ids)],
  )
  return new Map(rows.map((row) => [row[0]!, row]))
}
