import { inArray, sql } from 'drizzle-orm'
import type { CloudRow } from '../../../database'
import { ownedBy } from '../../../database/query/conditions'
import { clientes, PAYMENT_PLANS, tiendas } from '../../../database/tables'
import { toRow } from '../cloudDocuments'
import type { Pass } from '../pass'
import { findDocument } from '../pull/pages'

/** Keeps what one phone has deleted and another one can't do without. Whoever hears of it last does so before he sends. */
export async function restoreNeededRecords(pass: Pass): Promise<void> {
  await keepLastStore(pass)
  await keepDebtors(pass)
}

/**
 * Two phones have each closed the store that the other one kept. Nobody could work anywhere then, and a new store would
 * begin without goods, till and debts: so what this phone hasn't sent yet is taken back.
 */
async function keepLastStore(pass: Pass) {
  const { db, write } = pass.device.database
  const closed = sql`from outbox where tbl = 'tiendas' and cols = '-'`
  const ids = (await db.values<[string]>(sql`select distinct id ${closed}`)).flat()
  if (!ids.length || (await db.$count(tiendas, ownedBy(tiendas, pass.ownerId)))) return
  const stored = await read(pass, 'tiendas', ids)
  await write('keepLastStore', (tx) => tx.run(sql`delete ${closed}`))
  await pass.device.database.receive({ tiendas: stored }, {})
}

/** Whoever deleted a customer didn't know of what this phone has sold him on credit: without his name nobody could ask for it. */
async function keepDebtors(pass: Pass) {
  const { db, write } = pass.device.database
  const missing = await db.values<[string]>(sql`select distinct m.cliente_id from outbox o
    cross join movimientos m on m.id = o.id
    where o.tbl = 'movimientos' and o.cols = '*' and m.is_deleted = 0 and m.metodo_pago in ${[...PAYMENT_PLANS]}
      and m.cliente_id <> '' and m.cliente_id not in (select id from clientes)
      and m.cliente_id not in (select id from outbox where tbl = 'clientes')`)
  const stored = await read(pass, 'clientes', missing.flat())
  if (!stored.length) return
  await pass.device.database.receive({ clientes: stored }, {})
  const ids = stored.map(({ id }) => String(id))
  await write('keepDebtors', (tx) =>
    tx.update(clientes).set({ isDeleted: false }).where(inArray(clientes.id, ids)),
  )
}

/** The cloud remembers for a while what was deleted. */
async function read(pass: Pass, table: string, ids: string[]): Promise<CloudRow[]> {
  const found = await Promise.all(ids.map((id) => findDocument(pass, table, id)))
  return found
    .filter((document) => document !== undefined)
    .map((document) => toRow(document.id, document.data(), pass.startedAt))
}
