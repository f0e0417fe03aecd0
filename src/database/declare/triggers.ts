import { getTableName } from 'drizzle-orm'
import { literal, quote, type Respelt, type TableFacts } from './declarations'

type TriggerEvent = 'insert' | 'update' | 'delete'

/** Gives, for a changed row (`old` or `new`), a select of the products whose stock must be computed again. */
export type StockSource = (row: 'old' | 'new', event: TriggerEvent) => string

/**
 * Begins a write and gives it a number, which all its entries in the outbox carry. The number is at least the present
 * time: a file that was restored from a backup then never uses one again that the cloud knows already.
 */
export const BEGIN_SAVE = `begin immediate;
  update sync_state set save = max(save + 1, cast((julianday('now') - 2440587.5) * 86400000 as integer));`

/**
 * The cloud's time, as far as this device knows it. Whatever its date says, it isn't earlier than the last synchronisation: else
 * what somebody types would seem older than what he replaces.
 */
const NOW = `max(ifnull((select max(pulled_at) from data_set), 0),
  (julianday('now') - 2440587.5) * 86400000 + ifnull((select ahead from cloud_clock), 0))`

/** True for changes made on this device; false while records from the cloud are stored. */
const LOCAL = '(select receiving from sync_state) = 0'

// The triggers begin with "CREATE TRIGGER" in capitals because SQLite stores them so: `prepareFile.ts` compares the
// texts.

/**
 * Note each change in the outbox: '*' for a new record, ',a,b' for changed columns, '-' for a deletion. A record that
 * is deleted before it was sent leaves no entry. A new record's later changes need no entry of their own, unless
 * another device may have made the same record: then the entries tell which of its values were typed here, and must
 * win. Each time that somebody types into a column of `latestByOutbox` has an entry, too.
 */
export function outboxTriggers(
  { name, columns }: TableFacts,
  { isDocument, noted, latest }: { isDocument: boolean; noted: string[]; latest: string[] },
): string[] {
  const table = quote(name)
  const tbl = literal(name)
  const entry = (id: string, cols: string, valuesBefore = 'null', typedAt = 'null') =>
    `insert into outbox (tbl, id, cols, save, is_document, values_before, typed_at)
      select ${tbl}, ${id}, ${cols}, save, ${Number(isDocument)}, ${valuesBefore}, ${typedAt} from sync_state`
  const isTyped = latest.map((column) => `old.${quote(column)} is not new.${quote(column)}`).join(' or ')
  const oldValues = noted.map((column) => `${literal(column)}, old.${quote(column)}`).join(', ')
  const changed = columns
    .filter((column) => column.name !== 'id')
    .map(({ name }) => `case when old.${quote(name)} is not new.${quote(name)} then ',${name}' else '' end`)
    .join(' || ')
  // A document that is changed before it was sent moves to the latest save, and is sent with that one's lines.
  const follow = `update outbox set save = (select save from sync_state) where refused_at is null and save in (
      select save from outbox where tbl = ${tbl} and id = new.id and batch is null and refused_at is null
      and save < (select save from sync_state));`
  return [
    `CREATE TRIGGER ${quote(`${name}_insert`)} after insert on ${table} when ${LOCAL} begin
      ${entry('new.id', "'*'")};
    end`,
    `CREATE TRIGGER ${quote(`${name}_update`)} after update on ${table} when ${LOCAL} begin
      ${entry(
        'new.id',
        'c',
        noted.length ? `json_object(${oldValues})` : 'null',
        isTyped ? `case when ${isTyped} then ${NOW} end` : 'null',
      )}, (select ${changed} as c)
      where c <> '' and not exists (select 1 from outbox
        where tbl = ${tbl} and id = new.id and batch is null and refused_at is null
        and (cols = c and typed_at is null or cols = '*' and not is_shared));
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

/**
 * Put the products that a change affects into `stock_queue`, for changes from the cloud, too. `is_local` marks what was
 * changed on this device: only that raises stock alerts.
 */
export function stockTriggers(table: string, source: StockSource): string[] {
  // "on conflict" and not "insert or ignore": in a trigger the conflict rule of the outer statement would replace the
  // latter. The select without rows only names the column.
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
 * After a synchronisation: lets stock alerts be raised for products that this device has sold too, and not sent yet.
 * Two phones without network may have sold the last pieces together, and neither has noticed. Only the phone that sends
 * later has unsent sales at this moment, so the alert is raised once.
 */
export const ALERT_SOLD_ON_BOTH = `update stock_queue set is_local = 1 where is_local = 0 and product_id in (
  select line.producto_id from outbox join movimiento_productos line on line.id = outbox.id
  join movimientos document on document.id = line.movimiento_id
  where outbox.tbl = 'movimiento_productos' and document.tipo_movimiento = 'Venta')`

const respell = ({ column, old, value }: Respelt) => {
  const [table, name] = [getTableName(column.table), column.name].map(quote)
  return `update ${table} set ${name} = ${literal(value)} where ${name} = ${literal(old)}`
}

/**
 * Correct the spelling in every record that is written. Each device does so for itself: the corrections aren't sent.
 */
export const respellTriggers = (respelt: Respelt): string[] => {
  const table = getTableName(respelt.column.table)
  return ['insert', 'update'].map(
    (event) => `CREATE TRIGGER ${quote(`${table}_respell_${event}`)} after ${event} on ${quote(table)}
    when new.${quote(respelt.column.name)} = ${literal(respelt.old)} begin
      ${respell(respelt)} and id = new.id;
    end`,
  )
}

/** Corrects the spelling in the records that the file already holds. */
export const respellAll = (respelt: Respelt[]) => `update sync_state set receiving = 1;
  ${respelt.map((one) => `${respell(one)};`).join('\n')}
  update sync_state set receiving = 0;`
