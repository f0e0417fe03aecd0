import { sql } from 'drizzle-orm'
import { createDatabase, type Database } from './file/createDatabase'
import type { Driver } from './file/driver'
import { type DatabaseError, damageOf, isDamaged, isUnreadable, toDatabaseError } from './file/errors'
import type { LiveQuery, LiveResult } from './live/liveQueries'
import { type LiveOptions, useLiveOf } from './live/useLive'
import { schema } from './schema'
import { stockSources } from './stock/stockSources'

export type { CloudRow } from './cloud/cloudExchange'
export type { Batch, Change } from './cloud/outbox'
export type { Reader, Tx } from './file/connect'
export type { Database } from './file/createDatabase'
export { DatabaseError, damageOf } from './file/errors'
export type { LiveQuery, LiveResult, Query } from './live/liveQueries'

const FILE = 'quimbo-db-v2'

/** The app's one database. Tests open it in memory: `database.open(openNodeDriver())`. */
export const database = createDatabase(schema, { localTables: ['stock_por_tienda'], stockSources })

export const { db, write, onWrite, receive } = database

/**
 * The result of a query, always up to date. `data` is missing until the first result is there, and as long as there is
 * no query. Parameters must not change with each render: take `Date.now()` once.
 */
export const useLive = <T>(query: LiveQuery<T> | undefined, options?: LiveOptions): LiveResult<T> =>
  useLiveOf(database.live, query, options)

let opening: Promise<Database | null> | undefined
let report: (error: DatabaseError) => void = () => {}

/**
 * Opens the file, once for the whole process. Problems go to the last callback given. After a failure the result is
 * null, and the next call tries again; while another tab holds the file, that is reported and the call goes on waiting.
 */
export function initializeDatabase(onProblem?: (error: DatabaseError) => void): Promise<Database | null> {
  if (onProblem) report = onProblem
  opening ??= openFile()
  return opening
}

async function openFile() {
  try {
    // Loaded here, because tests under Node have no expo-sqlite.
    const { openExpoDriver } = await import('./file/expoDriver')
    await database.open(
      withDamageReport(await openExpoDriver(FILE, (problem) => report(problem)), (problem) =>
        report(problem),
      ),
    )
    return database
  } catch (thrown) {
    opening = undefined
    const error = toDatabaseError(thrown)
    console.error('[database] opening failed:', error)
    report(error)
    return null
  }
}

/**
 * The driver, which also reports damage: a damaged page of the file is noticed only when it is read, perhaps hours
 * after the start.
 */
function withDamageReport(driver: Driver, onDamage: (error: DatabaseError) => void): Driver {
  const watch = async <T>(work: Promise<T>, isDamage = isDamaged) =>
    work.catch((error) => {
      if (isDamage(error)) onDamage(damageOf(error))
      throw error
    })
  return {
    run: (...statement) => watch(driver.run(...statement)),
    all: (...statement) => watch(driver.all(...statement), isUnreadable),
    script: (sql) => watch(driver.script(sql)),
    close: driver.close,
  }
}

/**
 * Whether no table of the file is damaged. Reads all of it, which takes some seconds. Pages that no table uses don't count: a file
 * that was repaired has some.
 */
export async function isFileWhole(): Promise<boolean> {
  const damages = await db
    .values(sql`
      select 1 from sqlite_schema part cross join pragma_integrity_check(part.name) found
      where part.type = 'table' and found.integrity_check <> 'ok'`)
    .catch(() => ['unreadable'])
  return damages.length === 0
}

/** Closes the file and opens it again, which repairs some damage. */
export async function reopenFile(): Promise<void> {
  await database.close()
  opening = undefined
  await initializeDatabase()
}

/** Deletes a damaged file. What was not sent to the cloud is lost; the rest comes back with the next start. */
export async function deleteFile(): Promise<void> {
  await database.close()
  opening = undefined
  const { deleteExpoFile } = await import('./file/expoDriver')
  await deleteExpoFile(FILE)
}
