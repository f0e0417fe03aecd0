import { getTableName } from 'drizzle-orm'
import { OLD_RECORDS } from '../file/oldRecords'
import { literal, quote, type Respelt, type TableFacts } from './declarations'

type TriggerEvent = 'insert' | 'update' | 'delete'

/** For a changed row, `old` or `new`: a select of the products whose stock must be computed again. */
export type StockSource = (row: 'old' | 'new', event: TriggerEvent) => string

export const INTERNAL_TABLES = `
  create table if not exists outbox (seq integer primary key autoincrement, tbl text, id text, cols text);
  create index if not exists outbox_record on outbox (tbl, id);
  create table if not exists stock_queue (product_id text primary key, is_local integer) without rowid;
  create table if not exists sync_state (receiving integer);
  create table if not exists data_set (owner_id text primary key, pulled_at real, loading text);
  create table if not exists unread (tbl text primary key, after text) without rowid;
  ${OLD_RECORDS}
  create table if not exists cloud_clock (id integer primary key, ahead real);
  insert into sync_state (receiving) select 0 where not exists (select 1 from sync_state);`

/** Columns that files of earlier versions lack. */
export const LATER_COLUMNS = [
  // The write that made the entry, and whether its record comes after the lines that were written with it.
  ['outbox', 'save', 'integer'],
  ['outbox', 'is_document', 'integer not null default 0'],
  // The batch under way that has the entry, and when the cloud refused it.
  ['outbox', 'batch', 'text'],
  ['outbox', 'refused_at', 'real'],
  // Its record may have been made by other devices as well.
  ['outbox', 'is_shared', 'integer not null default 0'],
  ['sync_state', 'save', 'integer'],
  ['data_set', 'device_id', 'text'],
  ['data_set', 'read_up_to', 'real'],
  ['data_set', 'failing_since', 'real'],
  ['data_set', 'last_batch', 'text'],
  ['data_set', 'looked_back_at', 'real'],
] as const

export const LATER_VALUES = `
  update outbox set save = seq where save is null;
  update sync_state set save = (select ifnull(max(seq), 0) from outbox) where save is null;
  update data_set set device_id = hex(randomblob(8)) where device_id is null;
  create index if not exists outbox_next on outbox (save, is_document) where refused_at is null;
  create index if not exists outbox_refused on outbox (refused_at) where refused_at is not null;
  create index if not exists outbox_batch on outbox (batch) where batch is not null;`

/**
 * Each write has a number of its own, which its entries in the outbox carry: the time, so that an older copy of the file
 * never gives one again that was sent.
 */
export const BEGIN_SAVE = `begin immediate;
  update sync_state set save = max(save + 1, cast((julianday('now') - 2440587.5) * 86400000 as integer));`

const LOCAL = '(select receiving from sync_state) = 0'

// The triggers are written as SQLite keeps them, so that they can be compared with the file's.

/**
 * Notes each change in the outbox: '*' for a new record, ',a,b' for changed columns, '-' for a deletion. Records that
 * were never sent leave no trace when they are deleted. Where another device may have made a record too, its changes are
 * noted from the beginning: what somebody typed must not give way to what the other one was made with.
 */
export function outboxTriggers({ name, columns }: TableFacts, isDocument: boolean): string[] {
  const table = quote(name)
  const tbl = literal(name)
  const entry = (id: string, cols: string) =>
    `insert into outbox (tbl, id, cols, save, is_document) select ${tbl}, ${id}, ${cols}, save, ${Number(isDocument)} from sync_state`
  const changed = columns
    .filter((column) => column.name !== 'id')
    .map(({ name }) => `case when old.${quote(name)} is not new.${quote(name)} then ',${name}' else '' end`)
    .join(' || ')
  // A document that is changed before it was sent goes with its latest lines.
  const follow = `update outbox set save = (select save from sync_state) where refused_at is null and save in (
      select save from outbox where tbl = ${tbl} and id = new.id and batch is null and refused_at is null
      and save < (select save from sync_state));`
  return [
    `CREATE TRIGGER ${quote(`${name}_insert`)} after insert on ${table} when ${LOCAL} begin
      ${entry('new.id', "'*'")};
    end`,
    `CREATE TRIGGER ${quote(`${name}_update`)} after update on ${table} when ${LOCAL} begin
      ${entry('new.id', 'c')}, (select ${changed} as c)
      where c <> '' and not exists (select 1 from outbox
        where tbl = ${tbl} and id = new.id and batch is null and refused_at is null
        and (cols = c or cols = '*' and not is_shared));
      ${isDocument ? follow : ''}
    end`,
    `CREATE TRIGGER ${quote(`${name}_delete`)} after delete on ${table} when ${LOCAL} begin
      ${entry('old.id', "'-'")}
      where not exists (select 1 from outbox where tbl = ${tbl} and id = old.id and cols = '*' and batch is null)
      or exists (select 1 from outbox where tbl = ${tbl} and id = old.id and batch is not null);
      delete from outbox where tbl = ${tbl} and id = old.id and cols <> '-' and batch is null;
    end`,
  ]
}

/** Records from the cloud make stock stale too, so these triggers always run. Only changes made here raise alerts. */
export function stockTriggers(table: string, source: StockSource): string[] {
  // Not "insert or ignore": the rule of the outer statement would replace it. The first select names the column.
  const trigger = (event: TriggerEvent, ...rows: ('old' | 'new')[]) => {
    const queue = rows.map(
      (row) => `insert into stock_queue select product_id, ${LOCAL}
        from (select null as product_id where false union all ${source(row, event)})
        where product_id <> ''
        on conflict do update set is_local = 1 where excluded.is_local > is_local;`,
    )
    return `CREATE TRIGGER ${quote(`${table}_stock_${event}`)} after ${event} on ${quote(table)} begin
      ${queue.join('\n')}
    end`
  }
  return [trigger('insert', 'new'), trigger('update', 'old', 'new'), trigger('delete', 'old')]
}

/**
 * Two phones without network have sold the last pieces between them: neither has seen it happen. It is announced where
 * the sales of both meet first, by the phone that hasn't sent its own, or each would tell everybody.
 */
export const ANNOUNCE_MEETING = `update stock_queue set is_local = 1 where is_local = 0 and product_id in (
  select line.producto_id from outbox join movimiento_productos line on line.id = outbox.id
  join movimientos document on document.id = line.movimiento_id
  where outbox.tbl = 'movimiento_productos' and document.tipo_movimiento = 'Venta')`

const respell = ({ column, old, value }: Respelt) => {
  const [table, name] = [getTableName(column.table), column.name].map(quote)
  return `update ${table} set ${name} = ${literal(value)} where ${name} = ${literal(old)}`
}

/** Whatever way a record takes into the file: each device puts it right for itself, so there is nothing to send. */
export const respellTriggers = (respelt: Respelt): string[] => {
  const table = getTableName(respelt.column.table)
  return ['insert', 'update'].map(
    (event) => `CREATE TRIGGER ${quote(`${table}_respell_${event}`)} after ${event} on ${quote(table)}
    when new.${quote(respelt.column.name)} = ${literal(respelt.old)} begin
      ${respell(respelt)} and id = new.id;
    end`,
  )
}

/** The same for what the file holds already. */
export const respellAll = (respelt: Respelt[]) => `update sync_state set receiving = 1;
  ${respelt.map((one) => `${respell(one)};`).join('\n')}
  update sync_state set receiving = 0;`
