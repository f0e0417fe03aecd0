import { getTableColumns, sql } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Reader, Tx } from '../'
import { schema } from '../schema'
import { CLOCK_COLUMNS } from './clockColumns'
import { dataSet } from './dataSet'
import { unsent } from './unsent'

/** A record is saved within this time, in ms. */
const SAVING = 1000
/** The least difference between two times, in ms. The cloud keeps microseconds. */
const STEP = 0.01

/** Columns whose times are taken from the clock, too, unless the user picks a day. */
const CLOCK_OR_PICKED_COLUMNS = ['fecha', 'fecha_ingreso', 'fecha_entrega']
const DATED_COLUMNS = [...CLOCK_COLUMNS, ...CLOCK_OR_PICKED_COLUMNS]

const columnsOf = (table: SQLiteTable, wanted: readonly string[]) =>
  Object.values(getTableColumns(table))
    .map(({ name }) => name)
    .filter((name) => wanted.includes(name))

const tables: SQLiteTable[] = schema.tables.filter((table) => columnsOf(table, CLOCK_COLUMNS).length)

interface Unsent {
  table: SQLiteTable
  id: string
  /** The times in its columns. */
  times: [column: string, time: number][]
}

/** The latest time that this device knows: that of the last synchronisation, or with which it has dated something since. */
export async function readLatestTime(reader: Reader): Promise<number> {
  const dated = tables.map((table) => {
    const times = columnsOf(table, CLOCK_COLUMNS).map((column) => sql`ifnull(${sql.identifier(column)}, 0)`)
    return sql`select max(0, ${sql.join(times, sql`, `)}) from ${table} where ${isUnsent(table)}`
  })
  const typed = sql`select max(typed_at) from outbox where typed_at is not null`
  const all = sql.join([sql`select pulled_at as time from data_set`, typed, ...dated], sql` union all `)
  const [[latest] = []] = await reader.values<[number | null]>(sql`select max(time) from (${all})`)
  return latest ?? 0
}

/**
 * Corrects unsent records that are dated later than `now`: the phone's date was ahead. A stock check in the future would
 * hide all changes of that stock until the day comes. All times move back by the same span, so that their order stays: by
 * as much as the phone's time was ahead, which was `wasNow` until now. If that isn't known, the last of them becomes
 * `now`. So do days that the user picked by that date: a sale "of yesterday" would be in no till until then. Days later
 * than the phone's own date stay: an expense may wait for its day.
 */
export async function moveTimesBack(tx: Tx, now: number, wasNow = 0): Promise<void> {
  const last = Math.max(await readLatestTime(tx), wasNow)
  const records = (await Promise.all(tables.map((table) => readTimes(tx, table)))).flat()
  const fromClock = records
    .flatMap(({ times }) => times.flatMap(([column, time]) => (CLOCK_COLUMNS.includes(column) ? time : [])))
    .sort((a, b) => a - b)
  // Times taken from the clock stand close to one of a column that always has them.
  const isFromClock = (time: number) => fromClock[indexIn(time - SAVING, fromClock)]! <= time + SAVING
  const first = indexIn(now, fromClock)
  // What was dated right, before the clock was changed, stays the earliest. So does the last synchronisation.
  const [held] = await tx.select().from(dataSet)
  const earliest = Math.max(fromClock[first - 1] ?? 0, held?.pulledAt ?? 0)
  const moveBack = (time: number) =>
    Math.max(time - (last - now), earliest + STEP * (1 + indexIn(time, fromClock) - first))
  for (const { table, id, times } of records) {
    const wasSavedAhead = times.some(([column, time]) => CLOCK_COLUMNS.includes(column) && time > now)
    const moved = times.filter(
      ([, time]) => time > now && time <= last && (wasSavedAhead || isFromClock(time)),
    )
    if (!moved.length) continue
    const values = moved.map(([column, time]) => {
      const isPicked = !CLOCK_COLUMNS.includes(column) && !isFromClock(time)
      return sql`${sql.identifier(column)} = ${isPicked ? time - (last - now) : moveBack(time)}`
    })
    await tx.run(sql`update ${table} set ${sql.join(values, sql`, `)} where id = ${id}`)
  }
  await tx.run(
    sql`update outbox set typed_at = max(typed_at - ${last - now}, ${earliest}) where typed_at > ${now}`,
  )
}

/** The index at which a time stands, or would stand, among sorted times. */
function indexIn(time: number, times: readonly number[]) {
  let [from, to] = [0, times.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (times[middle]! < time) from = middle + 1
    else to = middle
  }
  return from
}

const isUnsent = (table: SQLiteTable) => sql`id in (${unsent(table)})`

async function readTimes(reader: Reader, table: SQLiteTable): Promise<Unsent[]> {
  const columns = columnsOf(table, DATED_COLUMNS)
  const names = columns.map((column) => sql.identifier(column))
  const rows = await reader.values<[string, ...(number | null)[]]>(
    sql`select id, ${sql.join(names, sql`, `)} from ${table} where ${isUnsent(table)}`,
  )
  return rows.map(([id, ...times]) => ({
    table,
    id,
    times: columns.flatMap((column, index): Unsent['times'] =>
      times[index] ? [[column, times[index]]] : [],
    ),
  }))
}
