import { getTableName } from 'drizzle-orm'
import { quote, type Schema, type TableFacts } from '../declare/declarations'
import type { Value } from '../file/driver'
import type { Statements } from '../file/statements'

// One device deletes a document, and another one, which hasn't heard of that yet, adds goods or a payment to it. Then
// the document is restored on all devices.

/** The column with the quantity of a document's line. Payments have none: they never change. */
const QUANTITY = 'cantidad'

/**
 * The ids of documents that were deleted here, and to which the incoming rows add a line or payment, or another
 * quantity, that this device didn't know when it deleted them. A row whose quantity was changed here doesn't count: the
 * cloud sends records more than once, and this one may be older than that change.
 */
export async function findMissed(
  statements: Statements,
  { additions }: Schema,
  { name, columns }: TableFacts,
  incoming: readonly Value[][],
): Promise<Value[]> {
  const owner = additions?.columns.find(({ table }) => getTableName(table) === name)
  if (!additions || !owner || !incoming.length) return []
  const place = (wanted: string) => columns.findIndex((column) => column.name === wanted)
  const [documentId, isDeleted, quantity] = [place(owner.name), place('is_deleted'), place(QUANTITY)]
  const table = getTableName(additions.to)
  const deletedHere = await statements.all(
    `select d.id from outbox o cross join ${quote(table)} d on d.id = o.id and d.is_deleted = 1
     where o.tbl = ? and o.cols || ',' like '%,is_deleted,%'`,
    [table],
  )
  const deleted = new Set(deletedHere.map(([id]) => id))
  const added = incoming.filter((row) => deleted.has(row[documentId]!) && !row[isDeleted])
  if (!added.length) return []
  const known = await statements.all(
    `select id, ${quantity < 0 ? 'null' : QUANTITY}, exists (
       select 1 from outbox o where o.tbl = ? and o.id = part.id and o.cols || ',' like '%,${QUANTITY},%')
     from ${quote(name)} part where id in (select value from json_each(?))`,
    [name, JSON.stringify(added.map(([id]) => id))],
  )
  const knownOf = new Map(known.map(([id, cantidad, isChanged]) => [id, { cantidad, isChanged }]))
  return added
    .filter((row) => {
      const part = knownOf.get(row[0]!)
      return !part?.isChanged && part?.cantidad !== (row[quantity] ?? null)
    })
    .map((row) => row[documentId]!)
}

/**
 * Restores the documents with the ids in `missed`, and those deleted elsewhere to which this device has added
 * something.
 */
export async function bringBack(statements: Statements, { additions }: Schema, missed: readonly Value[]) {
  if (!additions) return
  const table = quote(getTableName(additions.to))
  const addedHere = additions.columns.map((column) => {
    const part = getTableName(column.table)
    return `select part.${quote(column.name)} from outbox o
      cross join ${quote(part)} part on part.id = o.id and part.is_deleted = 0
      where o.tbl = '${part}' and (o.cols = '*' or o.cols || ',' like '%,${QUANTITY},%')`
  })
  await statements.run(
    `update ${table} set is_deleted = 0 where is_deleted = 1 and (
       id in (select value from json_each(?1))
       or id in (${addedHere.join(' union ')})
       and id not in (select id from outbox where tbl = ?2 and (cols = '*' or cols || ',' like '%,is_deleted,%')))`,
    [JSON.stringify(missed), getTableName(additions.to)],
  )
}
