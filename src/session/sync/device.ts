import type { Firestore } from 'firebase/firestore'
import { type Database, database } from '../../database'
import { db } from '../firebase/firebase'
import { Reachability } from '../firebase/reachability'
import { SYNC_TABLES } from './cloudDocuments'
import type { TableCounts } from './push/tableCounts'
import { Pace } from './run/pace'
import { Turns } from './run/turns'

/** What exchanges records with the cloud. The app is one; tests run several in one process. */
export interface Device {
  database: Database
  firestore: Firestore
  reachability: Reachability
  /** Passes, reloads and changes of the data set wait for each other. */
  turns: Turns
  tables: readonly string[]
  /** Documents asked for at once, and characters sent at once. */
  pages: Pace
  batches: Pace
  /** The pass that has not begun yet: who asks for one meanwhile is served by it. */
  waiting?: { ownerId: string; pass: Promise<void> }
  /** The counts of the tables in the cloud as far as this device knows them. Nothing: it asks for all tables. */
  seen?: TableCounts
  /** Others may have changed something without counting it. */
  hasMissed?: boolean
  /** An older version has changed something, perhaps long before it could say so. */
  looksBack?: boolean
  /** The cloud has records that the others were not told of. */
  owesSignal: boolean
  readingAgain?: Promise<void>
  /** The cloud was asked whether the file is an older copy of itself. */
  knowsFile?: boolean
}

export const createDevice = (
  database: Database,
  firestore: Firestore,
  tables: readonly string[] = SYNC_TABLES,
): Device => ({
  database,
  firestore,
  reachability: new Reachability(firestore),
  turns: new Turns(),
  tables,
  pages: new Pace(100, 25, 4000),
  batches: new Pace(50_000, 10_000, 1_000_000),
  owesSignal: false,
})

export const thisDevice = createDevice(database, db)
