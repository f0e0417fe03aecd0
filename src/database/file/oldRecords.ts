import { TOO_LONG_AWAY } from '../cloud/deletions'
import { literal, quote, type TableFacts } from '../declare/declarations'
import { upsertSql } from '../records/upsert'
import type { Statements } from './statements'

// Older versions of the app didn't note which records were sent to the cloud. An update moves the records of their file
// into the table `old_records` and downloads everything. Then it compares the two, and sends what the cloud lacks.

/** `row` is a JSON list of the values of the record's columns. */
export const OLD_RECORDS =
  'create table if not exists old_records (tbl text, id text, row text, primary key (tbl, id)) without rowid;'

/** Moves all records of an old file into `old_records`. The business that they belong to is that of the first store. */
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

const DOCUMENTS = 'movimientos'
/** The lines of documents. They aren't compared by themselves: a document is kept or dropped with all its lines. */
const LINES = ['movimiento_productos', 'movimiento_descuentos']
/** The ids of the old documents that are newer than those of the cloud, once the others were deleted. */
const newerDocuments = `(select id from old_records where tbl = '${DOCUMENTS}')`

/**
 * Compares the old records with those of the cloud, which must all be downloaded. Records that the cloud doesn't have,
 * not even as deleted, were never sent: they are stored, and sent now. Where both have a record, the later change is
 * kept.
 */
export async function joinOldRecords(
  statements: Statements,
  tables: TableFacts[],
  ownerId: string,
  cloudTime: number,
) {
  const { run, all } = statements
  if (!(await all('select 1 from old_records limit 1')).length) return
  const lastShared = await findLastShared(statements, tables, cloudTime)
  const others = tables.filter(({ name }) => !LINES.includes(name))
  const lines = tables.filter(({ name }) => LINES.includes(name))
  for (const table of others) {
    const isKnown = (condition: string) =>
      `exists (select 1 from ${quote(table.name)} known where known.id = old_records.id and ${condition})`
    const isOutdated = isKnown(`(${isLater(table)}) is not true`)
    const wasDeleted = `not ${isKnown('true')} and ${oldValue(table, 'created_at')} < ?`
    await run(`delete from old_records where tbl = ? and (${isOutdated} or ${wasDeleted})`, [
      table.name,
      lastShared,
    ])
  }
  for (const table of lines) {
    const movimientoId = oldValue(table, 'movimiento_id')
    await run(
      `delete from old_records where tbl = ? and ifnull(${movimientoId}, '') not in ${newerDocuments}`,
      [table.name],
    )
    await run(
      `delete from ${quote(table.name)} where movimiento_id in ${newerDocuments}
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

/** SQL for the value that an old record has in a column. */
const oldValue = ({ columns }: TableFacts, name: string) => {
  const index = columns.findIndex((column) => column.name === name)
  return index < 0 ? 'null' : `(old_records.row ->> ${index})`
}

/**
 * SQL for whether the old record was changed later than that of the cloud (`known`). Documents have the time of their
 * last edit, other records only that of the last write.
 */
function isLater(table: TableFacts) {
  const has = (name: string) => table.columns.some((column) => column.name === name)
  if (has('fecha_edicion')) {
    const edited = `ifnull(${oldValue(table, 'fecha_edicion')}, 0), ${oldValue(table, 'is_deleted')}`
    return `(${edited}) > (ifnull(known.fecha_edicion, 0), known.is_deleted)`
  }
  if (has('last_modified_at')) return `${oldValue(table, 'last_modified_at')} > known.last_modified_at`
  return 'false'
}

/**
 * The cloud forgets deletions after a while, see `deletions.ts`. If the file hasn't been synchronised for longer, this
 * is the time of the last record that it shares with the cloud: older records that the cloud lacks were deleted there,
 * and not forgotten here. Otherwise null.
 */
async function findLastShared({ all }: Statements, tables: TableFacts[], cloudTime: number) {
  let newest = 0
  for (const table of tables) {
    const [row] = await all(
      `select max(${oldValue(table, 'created_at')}) from old_records
       join ${quote(table.name)} known on known.id = old_records.id where tbl = ?`,
      [table.name],
    )
    newest = Math.max(newest, Number(row?.[0]))
  }
  return newest && cloudTime - newest > TOO_LONG_AWAY ? newest : null
}

/**
 * Gives each of these records in the outbox a save number of its own, and a document the same one as its lines:
 * otherwise a single refused record would hold up all others.
 */
const SEPARATE = `update outbox set save = save + ifnull(
  (select max(seq) from outbox document where document.tbl = '${DOCUMENTS}' and document.id = case outbox.tbl
    ${LINES.map((name) => `when '${name}' then (select movimiento_id from ${name} where id = outbox.id)`).join(' ')} end),
  seq) where save = (select save from sync_state)`
