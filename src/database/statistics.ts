/** So many rows may make another index the better one. A first synchronisation brings hundreds of thousands. */
const MANY = 5000

/**
 * Keeps what SQLite knows of its tables, and chooses its indexes by, up to date. Without that it reads thousands of rows
 * to find a few. SQLite itself decides whether a table needs it: mostly none does, and nothing happens.
 */
export function keepStatistics(optimize: (pragma: string) => Promise<unknown>) {
  let changed = 0
  const update = () => {
    changed = 0
    optimize('pragma optimize = 0x10002').catch((error) => console.error('[database] statistics:', error))
  }
  return {
    /** For a file that was just opened: earlier versions kept none. */
    update,
    count(rows: number) {
      changed += rows
      if (changed >= MANY) update()
    },
  }
}
