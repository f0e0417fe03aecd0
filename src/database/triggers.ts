import { literal, quote, type TableFacts } from './declarations'

/** For a changed row, `old` or `new`: a select of the products whose stock must be computed again. */
export type StockSource = (row: 'old' | 'new') => string

export const INTERNAL_TABLES = `
  create table if not exists outbox (seq integer primary key autoincrement, tbl text, id text, cols text);
  create index if not exists outbox_record on outbox (tbl, id);
  create table if not exists stock_queue (product_id text primary key, is_local integer) without rowid;
  create table if not exists sync_state (receiving integer, taken integer);
  create table if not exists data_set (owner_id text primary key, pulled_at real, loading text);
  create table if not exists cloud_clock (id integer primary key, ahead real);
  insert into sync_state select 0, 0 where not exists (select 1 from sync_state);`

const LOCAL = '(select receiving from sync_state) = 0'
/** The last entry of the outbox that was handed over for sending. */
const TAKEN = '(select taken from sync_state)'

/**
 * Notes each change in the outbox: '*' for a new record, ',a,b' for changed columns, '-' for a deletion. Records that
 * were never handed over leave no trace when they are deleted.
 */
export function outboxTriggers({ name, columns }: TableFacts): string {
  const table = quote(name)
  const tbl = literal(name)
  const changed = columns
    .filter((column) => column.name !== 'id')
    .map(({ name }) => `case when old.${quote(name)} is not new.${quote(name)} then ',${name}' else '' end`)
    .join(' || ')
  return `
    create trigger ${quote(`${name}_insert`)} after insert on ${table} when ${LOCAL} begin
      insert into outbox (tbl, id, cols) values (${tbl}, new.id, '*');
    end;
    create trigger ${quote(`${name}_update`)} after update on ${table} when ${LOCAL} begin
      insert into outbox (tbl, id, cols) select ${tbl}, new.id, c from (select ${changed} as c)
      where c <> '' and not exists (
        select 1 from outbox where tbl = ${tbl} and id = new.id and seq > ${TAKEN} and cols in ('*', c));
    end;
    create trigger ${quote(`${name}_delete`)} after delete on ${table} when ${LOCAL} begin
      insert into outbox (tbl, id, cols) select ${tbl}, old.id, '-'
      where not exists (
        select 1 from outbox where tbl = ${tbl} and id = old.id and cols = '*' and seq > ${TAKEN})
      or exists (select 1 from outbox where tbl = ${tbl} and id = old.id and seq <= ${TAKEN});
      delete from outbox where tbl = ${tbl} and id = old.id and cols <> '-' and seq > ${TAKEN};
    end;`
}

/** Records from the cloud make stock stale too, so these triggers always run. Only changes made here raise alerts. */
export function stockTriggers(table: string, source: StockSource): string {
  // Not "insert or ignore": the rule of the outer statement would replace it. The first select names the column.
  const queue = (...rows: ('old' | 'new')[]) =>
    rows
      .map(
        (row) => `insert into stock_queue select product_id, ${LOCAL}
          from (select null as product_id where false union all ${source(row)})
          where product_id <> ''
          on conflict do update set is_local = 1 where excluded.is_local > is_local;`,
      )
      .join('\n')
  return `
    create trigger ${quote(`${table}_stock_insert`)} after insert on ${quote(table)} begin ${queue('new')} end;
    create trigger ${quote(`${table}_stock_update`)} after update on ${quote(table)} begin ${queue('old', 'new')} end;
    create trigger ${quote(`${table}_stock_delete`)} after delete on ${quote(table)} begin ${queue('old')} end;`
}
