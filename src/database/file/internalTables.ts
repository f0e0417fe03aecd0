import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { cloudClock } from '../cloud/cloudClock'
import { dataSet, unread } from '../cloud/dataSet'
import { bothVersions } from '../cloud/handovers'
import { stockQueue } from '../stock/stockQueue'
import { OLD_RECORDS } from './oldRecords'

// The tables in which the database keeps its own notes, besides those with the shop's records. They never leave the
// device.

/** Those that the app reads and writes like other tables. */
export const noteTables: SQLiteTable[] = [dataSet, unread, cloudClock, stockQueue, bothVersions]

/** Creates the others, which only triggers and SQL of the database use. */
export const INTERNAL_TABLES = `
  create table if not exists outbox (seq integer primary key autoincrement, tbl text, id text, cols text);
  create index if not exists outbox_record on outbox (tbl, id);
  create table if not exists sync_state (receiving integer);
  ${OLD_RECORDS}
  insert into sync_state (receiving) select 0 where not exists (select 1 from sync_state);`

/** Columns that were added to `INTERNAL_TABLES` later: a file gets those that it lacks. */
export const LATER_COLUMNS = [
  // The number of the write that made the entry (see `BEGIN_SAVE`), and whether its record is a document, which is sent
  // after the lines of the same write.
  ['outbox', 'save', 'integer'],
  ['outbox', 'is_document', 'integer not null default 0'],
  // The batch that is being sent with the entry, and when the cloud refused the entry.
  ['outbox', 'batch', 'text'],
  ['outbox', 'refused_at', 'real'],
  // Other devices may have made the same record, see `insertOnce`.
  ['outbox', 'is_shared', 'integer not null default 0'],
  // A JSON object: values of the record before the change (see `valuesBefore.ts`).
  ['outbox', 'values_before', 'text'],
  // The cloud's time when somebody typed a value of which the latest stands (see `latestValues.ts`).
  ['outbox', 'typed_at', 'real'],
  ['sync_state', 'save', 'integer'],
] as const

/** Fills new columns of old files, and creates the indexes on them. */
export const LATER_VALUES = `
  update outbox set save = seq where save is null;
  update sync_state set save = (select ifnull(max(seq), 0) from outbox) where save is null;
  update data_set set device_id = hex(randomblob(8)) where ifnull(device_id, '') = '';
  create index if not exists outbox_next on outbox (save, is_document) where refused_at is null;
  create index if not exists outbox_refused on outbox (refused_at) where refused_at is not null;
  create index if not exists outbox_batch on outbox (batch) where batch is not null;
  create index if not exists outbox_typed on outbox (typed_at) where typed_at is not null;`
