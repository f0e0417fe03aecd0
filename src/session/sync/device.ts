import type { Firestore } from 'firebase/firestore'
import { type Database, database } from '../../database'
import { db } from '../firebase/firebase'
import { Reachability } from '../firebase/reachability'
import { SYNC_TABLES } from './cloudDocuments'
import type { TableCounts } from './push/tableCounts'
import { Pace } from './run/pace'
import { Turns } from './run/turns'

/** What one device needs to exchange records with the cloud. The app is one; tests run several in one process. */
export interface Device {
  database: Database
  firestore: Firestore
  reachability: Reachability
  /** Passes, reloads and changes of the data set wait for each other. */
  turns: Turns
  tables: readonly string[]
  /** How many documents are read at once, and how many characters are sent at once. */
  pages: Pace
  batches: Pace
  /** The pass that waits for its turn: until it begins, further requests are answered by it. */
  waiting?: { ownerId: string; pass: Promise<void> }
  /** The counts of the last complete pass (see `tableCounts.ts`). Without them the next one reads all tables. */
  seenCounts?: TableCounts
  /** The counts in the cloud can't be right: the next batch writes them anew. Missing until they are read. */
  hasOddCounts?: boolean
  /** During a pass something may have changed that isn't counted: then its counts are not kept. */
  hasUncountedChanges?: boolean
  /** The next pass reads the changes since the last hourly comparison, not only those since the last pass. */
  readsLastHour?: boolean
  /** This device has sent records, and its signal to the other devices is still missing. */
  owesSignal: boolean
  /** The reading of `readAgain` that is under way. */
  readingAgain?: Promise<void>
  /** It was checked, since the start, whether a backup has taken the place of the database file. */
  hasCheckedFile?: boolean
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
