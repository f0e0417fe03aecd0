import { is, SQL, sql as template } from 'drizzle-orm'
import { SQLiteAsyncDialect } from 'drizzle-orm/sqlite-core'
import type { Value } from '../file/driver'
import { toDatabaseError } from '../file/errors'

/** What a live query has found so far: nothing at first. */
export interface LiveResult<T> {
  data?: T
  error?: Error
  /** Comes with an error: reads again. */
  retry?: () => Promise<void>
}

/** A query of `db` that was not awaited. */
export type Query<T> = PromiseLike<T> & { prepare(): unknown }

/** Raw SQL has arrays for rows. */
export type LiveQuery<T> = SQL<T> | Query<T>

interface Prepared {
  getQuery(): { sql: string; params: unknown[] }
  mapResult(result: { rows: Value[][] }, isFromBatch: true): unknown
  fields?: { path: string[] }[]
}

/** A query ready to run: equal keys have equal results. */
export interface LiveSource {
  key: string
  sql: string
  params: Value[]
  toData(rows: Value[][]): unknown
}

interface Entry {
  source: LiveSource
  readers: Set<() => void>
  result: LiveResult<unknown>
  isStale: boolean
  isRunning: boolean
  /** How often it could not be read in a row, and when it is tried again. */
  failures: number
  again?: ReturnType<typeof setTimeout>
  /** Of a query that asks for the time: reads it now and then, and what it found last. */
  clock?: ReturnType<typeof setInterval>
  text?: string
}

/** Asks at its turn whether the rows are still wanted. Gives nothing then, or while the database is not open. */
type Read = (
  source: LiveSource,
  line: 'first' | 'repeated',
  isWanted: () => boolean,
) => Promise<Value[][] | undefined>

const dialect = new SQLiteAsyncDialect()
const NOTHING: LiveResult<never> = {}

/** What can't be read is tried again after a second, then after two, and once a minute in the end. */
const pauseAfter = (failures: number) => Math.min(60_000, 500 * 2 ** failures)

/** A sale that is dated for this evening enters the till then, though nobody writes anything. */
const ASKS_FOR_TIME = /'now'|unixepoch\(\)/
const TICK = 10_000

export function toSource(query: LiveQuery<unknown>): LiveSource {
  if (is(query, SQL)) {
    // `$count` is an expression that can be awaited.
    const isCount = 'then' in query
    const { sql, params } = dialect.sqlToQuery(isCount ? template`select ${query}` : query)
    return {
      key: keyOf(sql, params, isCount),
      sql,
      params: params as Value[],
      toData: (rows) => (isCount ? rows[0]?.[0] : rows),
    }
  }
  const prepared = query.prepare() as Prepared
  const { sql, params } = prepared.getQuery()
  // The SQL does not tell what the app calls the columns.
  const names = prepared.fields?.map(({ path }) => path.join('..'))
  return {
    key: keyOf(sql, params, names),
    sql,
    params: params as Value[],
    toData: (rows) => prepared.mapResult({ rows }, true),
  }
}

const keyOf = (...parts: unknown[]) => JSON.stringify(parts)

/**
 * Queries that run again after each write to one of their tables. All readers of one query share it; it starts with the
 * first and stops with the last.
 */
export class LiveQueries {
  private readonly entries = new Map<string, Entry>()
  private readonly watchers = new Set<() => void>()

  constructor(
    private readonly read: Read,
    private readonly tablesOf: (sql: string) => string[],
  ) {}

  result = (key: string): LiveResult<unknown> => this.entries.get(key)?.result ?? NOTHING

  subscribe(source: LiveSource, reader: () => void): () => void {
    const entry = this.entries.get(source.key) ?? this.begin(source)
    const { readers } = entry
    readers.add(reader)
    return () => {
      readers.delete(reader)
      if (readers.size > 0 || this.entries.get(source.key) !== entry) return
      this.entries.delete(source.key)
      clearTimeout(entry.again)
      clearInterval(entry.clock)
      if (entry.result.error) this.tellWatchers()
    }
  }

  private begin(source: LiveSource): Entry {
    const entry: Entry = {
      source,
      readers: new Set(),
      result: NOTHING,
      isStale: false,
      isRunning: false,
      failures: 0,
    }
    this.entries.set(source.key, entry)
    void this.refresh(entry)
    if (ASKS_FOR_TIME.test(source.sql)) entry.clock = setInterval(() => this.refresh(entry), TICK)
    return entry
  }

  /** Some readers see old records, since the latest could not be read. */
  readonly isBehind = () =>
    [...this.entries.values()].some(({ result: { data, error } }) => error && data !== undefined)

  /** Calls back when `isBehind` may have changed. */
  readonly watch = (watcher: () => void): (() => void) => {
    this.watchers.add(watcher)
    return () => {
      this.watchers.delete(watcher)
    }
  }

  /** Tries at once all that could not be read. */
  readonly retry = async (): Promise<void> => {
    const failed = [...this.entries.values()].filter(({ result }) => result.error)
    await Promise.all(failed.map((entry) => this.refresh(entry)))
  }

  private tellWatchers() {
    for (const watcher of [...this.watchers]) watcher()
  }

  notice(touched: ReadonlySet<string>) {
    for (const entry of this.entries.values()) {
      if (this.tablesOf(entry.source.sql).some((table) => touched.has(table))) void this.refresh(entry)
    }
  }

  /** One run at a time, so results come in order; a write that comes in between causes one more. */
  private async refresh(entry: Entry) {
    entry.isStale = true
    if (entry.isRunning) return
    entry.isRunning = true
    while (entry.isStale && this.isRead(entry)) {
      const result = await this.run(entry)
      if (result === entry.result) continue
      const hadFailed = entry.result.error
      entry.result = result
      for (const reader of [...entry.readers]) reader()
      if (hadFailed || result.error) this.tellWatchers()
    }
    entry.isRunning = false
  }

  /** Fast scrolling leaves many queries behind before their turn comes. */
  private readonly isRead = (entry: Entry) => this.entries.get(entry.source.key) === entry

  private async run(entry: Entry): Promise<LiveResult<unknown>> {
    clearTimeout(entry.again)
    try {
      const line = entry.result === NOTHING ? 'first' : 'repeated'
      const rows = await this.read(entry.source, line, () => {
        entry.isStale = false
        return this.isRead(entry)
      })
      entry.failures = 0
      if (!rows) return entry.result
      if (entry.clock) {
        const [before, text] = [entry.text, JSON.stringify(rows)]
        entry.text = text
        if (text === before && !entry.result.error) return entry.result
      }
      return { data: entry.source.toData(rows) }
    } catch (thrown) {
      entry.isStale = false
      const error = toDatabaseError(thrown)
      console.error('[database] live query:', error)
      entry.failures++
      if (this.isRead(entry)) entry.again = setTimeout(() => this.refresh(entry), pauseAfter(entry.failures))
      return { data: entry.result.data, error, retry: () => this.refresh(entry) }
    }
  }
}
