const WRITES =
  /\b(?:insert(?:\s+or\s+\w+)?\s+into|replace\s+into|update(?:\s+or\s+\w+)?|delete\s+from)\s+["`[]?(\w+)/gi
const READS = /^\s*(?:select|with|values|explain)\b/i

/** Tells by its text which tables a statement reads or writes. */
export class TouchedTables {
  private readonly cache = new Map<string, { read: string[]; written: string[] }>()

  constructor(
    private readonly names: ReadonlySet<string>,
    /** The tables that triggers write when this one changes. */
    private readonly followers: (table: string) => string[],
  ) {}

  /**
   * All tables whose name stands in the SQL as a whole word. A column of that name counts, too: that only costs a
   * needless run.
   */
  read = (sql: string) => this.of(sql).read

  written = (sql: string) => this.of(sql).written

  isReadOnly = (sql: string) => READS.test(sql) && this.written(sql).length === 0

  private of(sql: string) {
    const known = this.cache.get(sql)
    if (known) return known
    // Lists of any length (`in (?, ?, …)`) give ever new texts, so the cache would grow for ever.
    if (this.cache.size > 1000) this.cache.clear()
    const among = (words: string[]) => [...new Set(words)].filter((word) => this.names.has(word))
    const written = among([...sql.matchAll(WRITES)].map((match) => (match[1] ?? '').toLowerCase()))
    const touched = {
      read: among(sql.toLowerCase().match(/\w+/g) ?? []),
      written: [...written, ...written.flatMap(this.followers)],
    }
    this.cache.set(sql, touched)
    return touched
  }
}
