import { deleteDatabaseAsync, openDatabaseAsync } from 'expo-sqlite'
import { pause } from '../../lib/slices'
import type { OpenFile } from './driver'
import { DatabaseError, toDatabaseError } from './errors'
import { toDriver } from './expoStatements'
import { endReason, loadPageOnce } from './loadPageOnce'

// The order matters: browsers have no shared memory for SQLite, so without the exclusive mode it would silently ignore
// `journal_mode = wal`. Without `full` the sales of the last seconds are lost when the power fails.
const SETTINGS = `
  pragma locking_mode = exclusive;
  pragma page_size = 8192;
  pragma cache_size = -131072;
  pragma temp_store = memory;
  pragma journal_mode = wal;
  pragma synchronous = full;`

const WAIT_BEFORE_TELLING = 1000
/** How long a browser may take to end a page that is still at work, in ms. */
const UNTIL_RELEASED = 2000

/** The database file in the browser. Only one tab can have it open: the others say so and wait for their turn. */
export const openExpoDriver: OpenFile = async (file, onProblem) => {
  const release = await takeTurn(file, onProblem)
  try {
    const driver = toDriver(await openDatabaseAsync(file, { useNewConnection: true }))
    const close = () => driver.close().finally(release)
    try {
      await driver.script(SETTINGS)
      endReason('in use')
      return { ...driver, close }
    } catch (error) {
      await close().catch(() => {})
      throw error
    }
  } catch (error) {
    release()
    if (toDatabaseError(error).kind === 'locked') {
      // The page that was here before still holds the file for a moment, if it was writing much.
      await pause(UNTIL_RELEASED)
      await loadPageOnce('in use')
    }
    throw error
  }
}

/** Resolves when this tab may open the file, with the function that lets the next one have it. */
function takeTurn(file: string, onProblem: (error: DatabaseError) => void): Promise<() => void> {
  return new Promise((resolve, reject) => {
    const message = 'Quimbo ya está abierto en otra pestaña. Ciérrala para continuar aquí.'
    const timer = setTimeout(() => onProblem(new DatabaseError('locked', message)), WAIT_BEFORE_TELLING)
    navigator.locks
      .request(`sqlite ${file}`, () => {
        clearTimeout(timer)
        return new Promise<void>(resolve)
      })
      .catch(reject)
  })
}

export const deleteExpoFile = (file: string) => deleteDatabaseAsync(file)
