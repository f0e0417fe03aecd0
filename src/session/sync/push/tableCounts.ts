import {
  type DocumentSnapshot,
  increment,
  serverTimestamp,
  type Timestamp,
  type Transaction,
} from 'firebase/firestore'
import type { Change } from '../../../database'
import type { Device } from '../device'
import type { Pass } from '../pass'
import type { BatchTimes } from '../pull/pullChanges'
import { noteOf, readNote } from './batchNotes'

// The cloud counts for each table how many batches have changed it. So a pass asks only for those that have changed, also
// by this device: it dates what it gets. Beside the counts stands when the last batch of each table was written: all of
// its records carry that very time, so where it is the only new one nothing older is read again.

const NOTE = 'tables'

/** Beside the tables: how often somebody has signalled who doesn't count, and whose signal another one has replaced. */
const UNCOUNTED = 'uncounted'

export type TableCounts = Partial<Record<string, number>>

interface Note {
  times: Partial<Record<string, Timestamp>>
}

/** Part of the transaction that sends a batch: whoever sees the count finds the changes. */
export function countUp(pass: Pass, transaction: Transaction, changes: Change[]) {
  const ofEach = <T>(value: T) => Object.fromEntries(changes.map(({ table }) => [table, value]))
  const note = { ...ofEach(increment(1)), times: ofEach(serverTimestamp()) }
  transaction.set(noteOf(pass, NOTE), note, { merge: true })
}

/** Older versions don't count what they change. Their signal says so, until the next one takes its place. */
export const isUncounted = (signal: DocumentSnapshot) =>
  signal.get('force_refresh_ms') !== signal.get('counted_ms')

/** Part of the transaction that replaces such a signal: a phone that slept meanwhile sees only the last one. */
export function countUncounted(pass: Pass, transaction: Transaction) {
  transaction.set(noteOf(pass, NOTE), { [UNCOUNTED]: increment(1) }, { merge: true })
}

/** An older version has changed something, and its signal may have come late. */
export function askForOlder(device: Device) {
  askForAll(device)
  device.looksBack = true
}

/** For when others may have changed something without counting it. */
export function askForAll(device: Device) {
  device.seen = undefined
  device.hasMissed = true
}

/**
 * Brings what changed in the tables that may have changed since this device has read them. Where one batch alone has done
 * so, its time comes along.
 */
export async function readChanged(
  pass: Pass,
  read: (tables: readonly string[], batchTimes: BatchTimes) => Promise<void>,
) {
  const { device } = pass
  const { times = {}, ...noted } = await readNote<Note>(pass, NOTE)
  const counts: TableCounts = noted
  const { seen } = device
  // Unless all goes well, the next pass asks for everything.
  device.seen = undefined
  device.hasMissed = false
  if (seen && counts[UNCOUNTED] === seen[UNCOUNTED]) {
    const changed = device.tables.filter((table) => counts[table] !== seen[table])
    const single = changed.filter((table) => counts[table] === (seen[table] ?? 0) + 1)
    await read(changed, Object.fromEntries(single.map((table) => [table, times[table]?.toMillis()])))
  } else {
    if (seen) device.looksBack = true
    await read(device.tables, {})
  }
  if (!device.hasMissed) device.seen = counts
}
