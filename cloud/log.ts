import { appendFileSync, closeSync, existsSync, openSync, readSync, renameSync, writeSync } from 'node:fs'

type Changes<T> = [key: string, value: T | null][]

/** Entries on a line of a compacted file. */
const LINE = 500

/**
 * A map that survives a restart in a file of JSON lines. Each line holds the entries of one
 * change, so that a change cut off by a crash is dropped whole.
 */
export class Log<T> {
  readonly entries = new Map<string, T>()

  /** Without a file the entries live in memory only. */
  constructor(private readonly file?: string) {
    if (!file || !existsSync(file)) return
    let read = 0
    const isWhole = readLines(file, (line) => {
      for (const [key, value] of JSON.parse(line) as Changes<T>) {
        this.apply(key, value)
        read++
      }
    })
    if (!isWhole || read > 2 * this.entries.size) this.compact(file)
  }

  write(changes: Changes<T>): void {
    if (this.file) appendFileSync(this.file, `${JSON.stringify(changes)}\n`)
    for (const [key, value] of changes) this.apply(key, value)
  }

  set(key: string, value: T): void {
    this.write([[key, value]])
  }

  private apply(key: string, value: T | null): void {
    if (value === null) this.entries.delete(key)
    else this.entries.set(key, value)
  }

  /** Leaves out what was overwritten or deleted since. */
  private compact(file: string): void {
    const draft = openSync(`${file}.new`, 'w')
    const entries = [...this.entries]
    for (let i = 0; i < entries.length; i += LINE) {
      writeSync(draft, `${JSON.stringify(entries.slice(i, i + LINE))}\n`)
    }
    closeSync(draft)
    renameSync(`${file}.new`, file)
  }
}

/** Reads a file that may be longer than a string can be. Answers whether its last line is complete. */
function readLines(file: string, take: (line: string) => void): boolean {
  const handle = openSync(file, 'r')
  let buffer = Buffer.alloc(1 << 22)
  let used = 0
  for (let size = -1; size !== 0; ) {
    if (used === buffer.length) buffer = Buffer.concat([buffer], 2 * buffer.length)
    size = readSync(handle, buffer, used, buffer.length - used, null)
    used += size
    const text = buffer.subarray(0, used)
    let start = 0
    for (let end = text.indexOf(10); end >= 0; end = text.indexOf(10, start)) {
      take(text.toString('utf8', start, end))
      start = end + 1
    }
    buffer.copyWithin(0, start, used)
    used -= start
  }
  closeSync(handle)
  return used === 0
}
