import { unread } from '../../database/dataSet'
import { TOO_LONG_AWAY } from '../../database/deletions'
import { readDataSet, updateDataSet } from './dataSetRow'
import type { Pass } from './pass'
import { pullChanges } from './pullChanges'
import { type Loading, pullEverything } from './pullEverything'

/** Brings this device what changed in the cloud, or everything. */
export async function pull(pass: Pass, isForced: boolean) {
  const { device, ownerId, startedAt } = pass
  const held = await readDataSet(device)
  const isStale = !!held?.pulledAt && startedAt - held.pulledAt > TOO_LONG_AWAY
  if (!isForced && held?.pulledAt && !isStale) {
    const pulledAt = await pullChanges(pass, held.pulledAt, held.readUpTo)
    await updateDataSet(device, ownerId, { pulledAt, readUpTo: null, loading: null })
    return
  }

  const loading: Loading | null = isForced ? null : JSON.parse(held?.loading ?? 'null')
  const begun = loading && startedAt - loading.startedAt < TOO_LONG_AWAY ? loading : undefined
  await pullEverything(pass, { begun, isStale })
  if (!begun) await device.database.write('pull', (tx) => tx.delete(unread))
  await device.database.joinOldRecords(ownerId, startedAt)
  const pulledAt = begun?.startedAt ?? startedAt
  await updateDataSet(device, ownerId, { pulledAt, readUpTo: null, loading: null })
}
