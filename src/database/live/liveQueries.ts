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

/** A query of drizzle, or raw SQL, whose rows are arrays. */
export type LiveQuery<T> = SQL<T> | Query<T>

interface Prepared {
  getQuery(): { sql: string; params: unknown[] }
  mapResult(result: { rows: Value[][] }, isFromBatch: true): unknown
  fields?: { path: string[] }[]
}

/** A query ready to run. Queries with equal keys are the same and share one result. */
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
  /** How many times in a row it has failed. */
  failures: number
  /** Waits for the next try after a failure. */
  retryTimer?: ReturnType<typeof setTimeout>
  /** Reads a query regularly whose result depends on the time. */
  clockTimer?: ReturnType<typeof setInterval>
  /** The last result of such a query as text: readers are told only of another one. */
  lastText?: string
}

/**
 * Reads the rows of a query. `isWanted` is asked when its turn has come. Gives undefined if the rows aren't wanted any
 * more, and while the database is not open.
 */
type Read = (
  source: LiveSource,
  line: 'first' | 'repeated',
  isWanted: () => boolean,
) => Promise<Value[][] | undefined>

const dialect = new SQLiteAsyncDialect()
const NOTHING: LiveResult<never> = {}

/** The time until a failed query is tried again, in ms: a second, then two, and so on up to a minute. */
const pauseAfter = (failures: number) => Math.min(60_000, 500 * 2 ** failures)

/**
 * Finds queries whose result depends on the present time. A sale that is dated for this evening enters the till then,
 * though no write happens at that moment.
 */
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
  // Two queries may have the same SQL and give their columns other names.
  const names = prepared.fields?.map(({ path }) => path.join('.'))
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
      clearTimeout(entry.retryTimer)
      clearInterval(entry.clockTimer)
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
    if (ASKS_FOR_TIME.test(source.sql)) entry.clockTimer = setInterval(() => this.refresh(entry), TICK)
    return entry
  }

  /** Whether some screens show old records because the latest ones could not be read. */
  readonly isBehind = () =>
    [...this.entries.values()].some(({ result: { data, error } }) => error && data !== undefined)

  /** Calls back when `isBehind` may have changed. */
  readonly watch = (watcher: () => void): (() => void) => {
    this.watchers.add(watcher)
    return () => {
      this.watchers.delete(watcher)
    }
  }

  /** Reads all failed queries again at once. */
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

  /** Whether anybody still reads the query: fast scrolling leaves many of them before their turn comes. */
  private readonly isRead = (entry: Entry) => this.entries.get(entry.source.key) === entry

  private async run(entry: Entry): Promise<LiveResult<unknown>> {
    clearTimeout(entry.retryTimer)
    try {
      const line = entry.result === NOTHING ? 'first' : 'repeated'
      const rows = await this.read(entry.source, line, () => {
        entry.isStale = false
        return this.isRead(entry)
      })
      entry.failures = 0
      if (!rows) return entry.result
      if (entry.clockTimer) {
        const [before, text] = [entry.lastText, JSON.stringify(rows)]
        entry.lastText = text
        if (text === before && !entry.result.error) return entry.result
      }
      return { data: entry.source.toData(rows) }
    } catch (thrown) {
      entry.isStale = false
      const error = toDatabaseError(thrown)
      console.error('[database] live query:', error)
      entry.failures++
      if (this.isRead(entry))
        entry.retryTimer = setTimeout(() => this.refresh(entry), pauseAfter(entry.failures))
      return { data: entry.result.data, error, retry: () => this.refresh(entry) }
    }
  }
}
