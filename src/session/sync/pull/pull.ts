import { unread } from '../../../database/cloud/dataSet'
import { TOO_LONG_AWAY } from '../../../database/cloud/deletions'
import { HOUR } from '../../../lib/dates'
import { readDataSet, updateDataSet } from '../dataSet/dataSetRow'
import type { Pass } from '../pass'
import { readAllTables, readChanged } from '../push/tableCounts'
import { findTablesToRepeat } from './lateChanges'
import { type BatchTimes, pullChanges } from './pullChanges'
import { type Loading, pullEverything } from './pullEverything'

const DONE = { readUpTo: null, loading: null }

/** Downloads what changed in the cloud. Everything, if `isForced`, at the first time, and after a long absence. */
export async function pull(pass: Pass, isForced: boolean) {
  const { device, ownerId, startedAt } = pass
  const held = await readDataSet(device)
  const isStale = !!held?.pulledAt && startedAt - held.pulledAt > TOO_LONG_AWAY
  if (!isForced && held?.pulledAt && !isStale) {
    const { pulledAt } = held
    return readChanged(pass, (...changed) => pullSince(pass, { ...held, pulledAt }, ...changed))
  }

  // The counts may be those of another business.
  readAllTables(device)
  const loading: Loading | null = isForced ? null : JSON.parse(held?.loading ?? 'null')
  const begun = loading && startedAt - loading.startedAt < TOO_LONG_AWAY ? loading : undefined
  await pullEverything(pass, { begun, isStale })
  if (!begun) await device.database.write('pull', (tx) => tx.delete(unread))
  await device.database.joinOldRecords(ownerId, startedAt)
  const pulledAt = begun?.startedAt ?? startedAt
  await updateDataSet(device, ownerId, { ...DONE, pulledAt, lookedBackAt: pulledAt })
}

interface Held {
  pulledAt: number
  readUpTo: number | null
  lookedBackAt: number | null
}

async function pullSince(
  pass: Pass,
  { pulledAt, readUpTo, lookedBackAt }: Held,
  tables: readonly string[],
  batchTimes: BatchTimes,
) {
  const { device, ownerId, startedAt } = pass
  const { readsLastHour } = device
  device.readsLastHour = false
  const from = readsLastHour ? (lookedBackAt ?? pulledAt) : pulledAt
  const start = { pulledAt, readUpTo, since: from, batchTimes }
  const completeAt = await pullChanges(pass, tables, start).catch((error) => {
    device.readsLastHour ||= readsLastHour
    throw error
  })
  await updateDataSet(device, ownerId, { ...DONE, pulledAt: completeAt })
  // This pass went on where an interrupted one had stopped: the next one reads the minutes between again, in all tables.
  if (completeAt < startedAt) readAllTables(device)
  const since = lookedBackAt ?? pulledAt
  if (startedAt - since < HOUR) return
  // Unsent changes would be counted here alone. Refused ones may stay for ever, so with them all tables are read.
  const isRefused = (await device.database.refusedCount()) > 0
  if (!isRefused && (await device.database.pendingCount())) return
  const late = isRefused ? device.tables : await findTablesToRepeat(pass, since)
  if (late.length) await pullChanges(pass, late, { pulledAt: completeAt, readUpTo: null, since })
  await updateDataSet(device, ownerId, { ...DONE, pulledAt: completeAt, lookedBackAt: startedAt })
}
