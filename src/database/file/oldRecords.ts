import { literal, quote, type TableFacts } from '../declare/declarations'
import { TOO_LONG_AWAY } from '../records/deletions'
import { upsertSql } from '../records/upsert'
import type { Statements } from './statements'

// Older versions of the app kept no account of what was sent. The records that an update finds in their file wait aside
// until those of the cloud are here: then it shows what is missing there.

/** A record is kept as the list of its columns' values. */
export const OLD_RECORDS =
  'create table if not exists old_records (tbl text, id text, row text, primary key (tbl, id)) without rowid;'

/** Empties the tables of an old file. Its business is that of the first store. */
export const setAsideSql = (tables: TableFacts[], localTables: readonly string[]) => `
  insert into data_set (owner_id, device_id) select user_id, hex(randomblob(8))
  from tiendas where user_id <> '' order by created_at, id limit 1;
  ${tables
    .map(({ name, columns }) => {
      const row = `json_array(${columns.map((column) => quote(column.name)).join(', ')})`
      const keep = `insert into old_records select ${literal(name)}, id, ${row} from ${quote(name)} where id <> '' order by id;`
      return `${localTables.includes(name) ? '' : keep} delete from ${quote(name)};`
    })
    .join('\n')}`

/** Documents and their lines, which go with them whatever they say themselves. */
const DOCUMENTS = 'movimientos'
const LINES = ['movimiento_productos', 'movimiento_descuentos']
const standing = `(select id from old_records where tbl = '${DOCUMENTS}')`

/**
 * Compares the old records with those of the cloud, which must all be here. What the cloud doesn't have, not even as
 * deleted, was never sent, and is sent now. Where both have a record the later change stands.
 */
export async function joinOldRecords(
  statements: Statements,
  tables: TableFacts[],
  ownerId: string,
  cloudTime: number,
) {
  const { run, all } = statements
  if (!(await all('select 1 from old_records limit 1')).length) return
  const forgotten = await findForgotten(statements, tables, cloudTime)
  const others = tables.filter(({ name }) => !LINES.includes(name))
  const lines = tables.filter(({ name }) => LINES.includes(name))
  for (const table of others) {
    const isKnown = (condition: string) =>
      `exists (select 1 from ${quote(table.name)} known where known.id = old_records.id and ${condition})`
    const isOutdated = isKnown(`(${isLater(table)}) is not true`)
    const wasDeleted = `not ${isKnown('true')} and ${old(table, 'created_at')} < ?`
    await run(`delete from old_records where tbl = ? and (${isOutdated} or ${wasDeleted})`, [
      table.name,
      forgotten,
    ])
  }
  for (const table of lines) {
    const movimientoId = old(table, 'movimiento_id')
    await run(`delete from old_records where tbl = ? and ifnull(${movimientoId}, '') not in ${standing}`, [
      table.name,
    ])
    await run(
      `delete from ${quote(table.name)} where movimiento_id in ${standing}
       and id not in (select id from old_records where tbl = ?)`,
      [table.name],
    )
  }
  for (const table of tables) {
    const userId = table.columns.findIndex(({ name }) => name === 'user_id')
    const row = `json_set(row, '$[${userId}]', ?)`
    await run(upsertSql(table, `(select ${row} as value from old_records where tbl = ?)`), [
      ownerId,
      table.name,
    ])
  }
  await run('delete from old_records')
  await run(SEPARATE)
  await run('update sync_state set save = max(save, (select ifnull(max(save), 0) from outbox))')
}

/** The value of an old record's column. */
const old = ({ columns }: TableFacts, name: string) => {
  const index = columns.findIndex((column) => column.name === name)
  return index < 0 ? 'null' : `(old_records.row ->> ${index})`
}

/** Documents tell when people have edited them. Other records only know when they were last written. */
function isLater(table: TableFacts) {
  const has = (name: string) => table.columns.some((column) => column.name === name)
  if (has('fecha_edicion')) {
    const edited = `ifnull(${old(table, 'fecha_edicion')}, 0), ${old(table, 'is_deleted')}`
    return `(${edited}) > (ifnull(known.fecha_edicion, 0), known.is_deleted)`
  }
  if (has('last_modified_at')) return `${old(table, 'last_modified_at')} > known.last_modified_at`
  return 'false'
}

/**
 * The time up to which the cloud may have forgotten deletions: that of the newest record that both have, if it is so old.
 * What is older and missing in the cloud was deleted.
 */
async function findForgotten({ all }: Statements, tables: TableFacts[], cloudTime: number) {
  let newest = 0
  for (const table of tables) {
    const [row] = await all(
      `select max(${old(table, 'created_at')}) from old_records
       join ${quote(table.name)} known on known.id = old_records.id where tbl = ?`,
      [table.name],
    )
    newest = Math.max(newest, Number(row?.[0]))
  }
  return newest && cloudTime - newest > TOO_LONG_AWAY ? newest : null
}

/** Each record is sent as a save of its own, and a document with its lines: one that is refused holds up no other. */
const SEPARATE = `update outbox set save = save + ifnull(
  (select max(seq) from outbox document where document.tbl = '${DOCUMENTS}' and document.id = case outbox.tbl
    ${LINES.map((name) => `when '${name}' then (select movimiento_id from ${name} where id = outbox.id)`).join(' ')} end),
  seq) where save = (select save from sync_state)`
