import { deleteDatabaseAsync, openDatabaseAsync } from 'expo-sqlite'
import type { OpenFile } from './driver'
import { toDriver } from './expoStatements'

// `cache_size` counts in KiB when it is negative. Without `full` the sales of the last seconds are lost when the
// phone's battery dies.
const SETTINGS = `
  pragma busy_timeout = 5000;
  pragma journal_mode = wal;
  pragma synchronous = full;
  pragma cache_size = -32768;`

/** The database file on the phone. */
export const openExpoDriver: OpenFile = async (file) => {
  // Not a shared connection: that is closed as soon as one of its owners is garbage collected.
  const driver = toDriver(await openDatabaseAsync(file, { useNewConnection: true }))
  try {
    await driver.script(SETTINGS)
    return driver
  } catch (error) {
    await driver.close().catch(() => {})
    throw error
  }
}

export const deleteExpoFile = (file: string) => deleteDatabaseAsync(file)
