import { inArray, sql } from 'drizzle-orm'
import type { CloudRow } from '../../../database'
import { changedHere, madeHere } from '../../../database/cloud/unsent'
import { ownedBy } from '../../../database/query/conditions'
import { selectIds } from '../../../database/query/selectIds'
import { clientes, PAYMENT_PLANS, tiendas } from '../../../database/tables'
import { toRow } from '../cloudDocuments'
import type { Pass } from '../pass'
import { findDocument } from '../pull/pages'

/** Restores records that another phone has deleted, and that this one needs for what it is about to send. */
export async function restoreNeededRecords(pass: Pass): Promise<void> {
  await keepLastStore(pass)
  await keepDebtors(pass)
  await keepNewDebtors(pass)
}

/** The ids of stores that this phone has closed, while the cloud hasn't heard of it. */
export const closedHere = sql`select id from tiendas where is_deleted = 1 and id in (
  ${changedHere(tiendas.isDeleted)} union ${madeHere(tiendas)})`

/**
 * Keeps a last store open. When two phones each close a store that the other one kept, none would be left, and with them
 * goods, tills and debts would be out of reach: so this phone takes back its own, unsent closing.
 */
async function keepLastStore(pass: Pass) {
  const { db, write } = pass.device.database
  const ids = (await db.values<[string]>(closedHere)).flat()
  if (!ids.length || (await db.$count(tiendas, ownedBy(tiendas, pass.ownerId)))) return
  await write('keepLastStore', (tx) =>
    tx.update(tiendas).set({ isDeleted: false }).where(inArray(tiendas.id, ids)),
  )
}

/** Keeps customers whom this phone has deleted, and not sent yet, while another one has sold to them on credit. */
async function keepNewDebtors(pass: Pass) {
  const debtors = await pass.device.database.db.values<
    [string]
  >(sql`select distinct m.cliente_id from outbox o
    cross join movimientos m on m.cliente_id = o.id
    where o.tbl = 'clientes' and o.cols = '-' and m.is_deleted = 0 and m.metodo_pago in ${[...PAYMENT_PLANS]}
      and m.last_modified_at > ${pass.pulledBefore}`)
  const stored = await read(pass, 'clientes', debtors.flat())
  const left = stored.filter((client) => !client.is_deleted)
  if (!left.length) return
  const ids = selectIds(left.map(({ id }) => String(id)))
  await pass.device.database.write('keepNewDebtors', (tx) =>
    tx.run(sql`delete from outbox where tbl = 'clientes' and cols = '-' and id in (${ids})`),
  )
  await pass.device.database.receive({ clientes: left }, {})
}

/** Keeps customers to whom this phone has sold on credit: whoever deleted them didn't know of that debt. */
async function keepDebtors(pass: Pass) {
  const { db, write } = pass.device.database
  // Before all is read, somebody may be deleted in the cloud who is still here.
  const isPartlyRead = pass.knownUpTo < pass.startedAt
  const isInQuestion = isPartlyRead ? sql`true` : sql`m.cliente_id not in (select id from clientes)`
  const debtors = await db.values<[string]>(sql`select distinct m.cliente_id from outbox o
    cross join movimientos m on m.id = o.id
    where o.tbl = 'movimientos' and o.cols = '*' and m.is_deleted = 0 and m.metodo_pago in ${[...PAYMENT_PLANS]}
      and m.cliente_id <> '' and ${isInQuestion}
      and m.cliente_id not in (select id from outbox where tbl = 'clientes')`)
  const found = await read(pass, 'clientes', debtors.flat())
  const stored = isPartlyRead ? found.filter((client) => client.is_deleted && client.expire_at) : found
  if (!stored.length) return
  await pass.device.database.receive({ clientes: stored }, {})
  const ids = stored.map(({ id }) => String(id))
  await write('keepDebtors', (tx) =>
    tx.update(clientes).set({ isDeleted: false }).where(inArray(clientes.id, ids)),
  )
}

/** The records as they are in the cloud, which keeps deleted ones for a while. */
async function read(pass: Pass, table: string, ids: string[]): Promise<CloudRow[]> {
  const found = await Promise.all(ids.map((id) => findDocument(pass, table, id)))
  return found
    .filter((document) => document !== undefined)
    .map((document) => toRow(document.id, document.data(), pass.startedAt))
}
