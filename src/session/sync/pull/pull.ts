import { unread } from '../../../database/cloud/dataSet'
import { TOO_LONG_AWAY } from '../../../database/records/deletions'
import { HOUR } from '../../../lib/dates'
import { readDataSet, updateDataSet } from '../dataSet/dataSetRow'
import type { Pass } from '../pass'
import { askForAll, readChanged } from '../push/tableCounts'
import { findLate } from './lateChanges'
import { type BatchTimes, pullChanges } from './pullChanges'
import { type Loading, pullEverything } from './pullEverything'

const DONE = { readUpTo: null, loading: null }

/** Brings this device what changed in the cloud, or everything. */
export async function pull(pass: Pass, isForced: boolean) {
  const { device, ownerId, startedAt } = pass
  const held = await readDataSet(device)
  const isStale = !!held?.pulledAt && startedAt - held.pulledAt > TOO_LONG_AWAY
  if (!isForced && held?.pulledAt && !isStale) {
    const { pulledAt } = held
    return readChanged(pass, (...changed) => pullSince(pass, { ...held, pulledAt }, ...changed))
  }

  // What it knows of the counts may be those of another business.
  askForAll(device)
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
  const { looksBack } = device
  device.looksBack = false
  const from = looksBack ? (lookedBackAt ?? pulledAt) : pulledAt
  const start = { pulledAt, readUpTo, since: from, batchTimes }
  const completeAt = await pullChanges(pass, tables, start).catch((error) => {
    device.looksBack ||= looksBack
    throw error
  })
  await updateDataSet(device, ownerId, { ...DONE, pulledAt: completeAt })
  // The next pass looks at those minutes once more, in all tables.
  if (completeAt < startedAt) askForAll(device)
  const since = lookedBackAt ?? pulledAt
  if (startedAt - since < HOUR) return
  // What was not sent yet would count here, and not there. What the cloud refuses may stay for ever.
  const isRefused = (await device.database.refusedCount()) > 0
  if (!isRefused && (await device.database.pendingCount())) return
  const late = isRefused ? device.tables : await findLate(pass, since)
  if (late.length) await pullChanges(pass, late, { pulledAt: completeAt, readUpTo: null, since })
  await updateDataSet(device, ownerId, { ...DONE, pulledAt: completeAt, lookedBackAt: startedAt })
}
