import { type DocumentSnapshot, increment, type Transaction } from 'firebase/firestore'
import type { Change } from '../../database'
import { noteOf, readNote } from './batchNotes'
import type { Device } from './device'
import type { Pass } from './pass'

// The cloud counts for each table how many batches have changed it. So a pass asks only for those that have changed, also
// by this device: it dates what it gets.

const NOTE = 'tables'

/** Beside the tables: how often somebody has signalled who doesn't count, and whose signal another one has replaced. */
const UNCOUNTED = 'uncounted'

export type TableCounts = Partial<Record<string, number>>

/** Part of the transaction that sends a batch: whoever sees the count finds the changes. */
export function countUp(pass: Pass, transaction: Transaction, changes: Change[]) {
  const counts = Object.fromEntries(changes.map(({ table }) => [table, increment(1)]))
  transaction.set(noteOf(pass, NOTE), counts, { merge: true })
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

/** Brings what changed in the tables that may have changed since this device has read them. */
export async function readChanged(pass: Pass, read: (tables: readonly string[]) => Promise<void>) {
  const { device } = pass
  const counts = await readNote<TableCounts>(pass, NOTE)
  const { seen } = device
  // Unless all goes well, the next pass asks for everything.
  device.seen = undefined
  device.hasMissed = false
  const isKnown = seen && counts[UNCOUNTED] === seen[UNCOUNTED]
  if (seen && !isKnown) device.looksBack = true
  await read(isKnown ? device.tables.filter((table) => counts[table] !== seen[table]) : device.tables)
  if (!device.hasMissed) device.seen = counts
}
