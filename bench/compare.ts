import type { Driver, Value } from '../src/database/file/driver'

/** A line of the table, as text. */
export type Row = [name: string, measured: string, bare: string, ratio: string, atMost: string]

/** Measures one line, with the large shop on the file. */
export type Measurement = (driver: Driver) => Promise<Row>

interface Form {
  run(): PromiseLike<unknown>
  /** What has to happen before, and isn't measured. */
  prepare?(): Promise<unknown>
}

interface Comparison {
  form: Form
  /** The least that the same work can take. */
  bare: Form
  /** How many times as long it may take. */
  limit: number
  rounds: number
  /** How many times each round does the work. */
  runs?: number
}

/** Measures both forms in turns: whatever else the machine does slows both alike. */
export async function compare(
  name: string,
  { form, bare, limit, rounds, runs = 1 }: Comparison,
): Promise<Row> {
  const times: number[] = []
  const bareTimes: number[] = []
  for (let round = 0; round < rounds; round++) {
    times.push(...(await measure(form, runs)))
    bareTimes.push(...(await measure(bare, runs)))
  }
  const time = median(times)
  const bareTime = median(bareTimes)
  return [name, asText(time), asText(bareTime), (time / bareTime).toFixed(1), `${limit}`]
}

/** Something that pages read, with its rows as they get them, at most twice as long as a bare statement. */
export const compareRead =
  (name: string, read: () => PromiseLike<unknown>, sql: string, params: Value[] = []): Measurement =>
  (driver) =>
    compare(name, { form: { run: read }, bare: { run: () => driver.all(sql, params) }, limit: 2, rounds: 50 })

export async function measure({ run, prepare }: Form, runs: number) {
  await prepare?.()
  const times: number[] = []
  for (let index = 0; index < runs; index++) {
    const start = performance.now()
    await run()
    times.push(performance.now() - start)
  }
  return times
}

const median = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!

const asText = (time: number) => `${Number(time.toPrecision(3)).toLocaleString('en')} ms`

/** Watches how much memory the page's JavaScript takes while it works. */
export class Heap {
  private highest = 0

  async during<T>(work: () => Promise<T>): Promise<T> {
    const timer = setInterval(() => {
      const { memory } = performance as unknown as { memory: { usedJSHeapSize: number } }
      this.highest = Math.max(this.highest, memory.usedJSHeapSize)
    }, 20)
    try {
      return await work()
    } finally {
      clearInterval(timer)
    }
  }

  toRow = (limit: number): Row => inMB('  JavaScript heap', this.highest, limit)
}

/** Watches how long the page can't answer while it works. */
export class Pauses {
  private longest = 0

  async during<T>(work: () => Promise<T>): Promise<T> {
    let last = performance.now()
    const timer = setInterval(() => {
      const now = performance.now()
      this.longest = Math.max(this.longest, now - last)
      last = now
    }, 0)
    try {
      return await work()
    } finally {
      clearInterval(timer)
    }
  }

  toRow = (limit: number): Row => inMs('  Longest pause of the page', [this.longest], limit)
}

export const inMB = (name: string, bytes: number, limit: number): Row => [
  name,
  `${Math.round(bytes / 1e6)} MB`,
  '',
  '',
  `${limit} MB`,
]

/** A line for work that has no bare form to compare it with: only its time. */
export const inMs = (name: string, times: number[], limit: number): Row => [
  name,
  asText(median(times)),
  '',
  '',
  `${limit} ms`,
]
