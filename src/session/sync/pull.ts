import { unread } from '../../database/dataSet'
import { TOO_LONG_AWAY } from '../../database/deletions'
import { HOUR } from '../../lib/dates'
import { readDataSet, updateDataSet } from './dataSetRow'
import { findLate } from './lateChanges'
import type { Pass } from './pass'
import { pullChanges } from './pullChanges'
import { type Loading, pullEverything } from './pullEverything'
import { readChanged } from './tableCounts'

const DONE = { readUpTo: null, loading: null }

/** Brings this device what changed in the cloud, or everything. */
export async function pull(pass: Pass, isForced: boolean) {
  const { device, ownerId, startedAt } = pass
  const held = await readDataSet(device)
  const isStale = !!held?.pulledAt && startedAt - held.pulledAt > TOO_LONG_AWAY
  if (!isForced && held?.pulledAt && !isStale) {
    const { pulledAt } = held
    return readChanged(pass, (tables) => pullSince(pass, { ...held, pulledAt }, tables))
  }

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

async function pullSince(pass: Pass, { pulledAt, readUpTo, lookedBackAt }: Held, tables: readonly string[]) {
  const { device, ownerId, startedAt } = pass
  const completeAt = await pullChanges(pass, tables, { pulledAt, readUpTo, since: pulledAt })
  await updateDataSet(device, ownerId, { ...DONE, pulledAt: completeAt })
  const since = lookedBackAt ?? pulledAt
  // What was not sent yet would count here, and not there.
  if (startedAt - since < HOUR || (await device.database.pendingCount())) return
  const late = await findLate(pass, since)
  if (late.length) await pullChanges(pass, late, { pulledAt: completeAt, readUpTo: null, since })
  await updateDataSet(device, ownerId, { ...DONE, pulledAt: completeAt, lookedBackAt: startedAt })
}
