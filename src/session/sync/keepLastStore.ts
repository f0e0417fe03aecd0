import { sql } from 'drizzle-orm'
import { ownedBy } from '../../database/conditions'
import { tiendas } from '../../database/tables'
import { findDocument, sortOut } from './pages'
import type { Pass } from './pass'

/**
 * Two phones have each closed the store that the other one kept. Nobody could work anywhere then, and a new store would
 * begin without goods, till and debts: so what this phone hasn't sent yet is taken back.
 */
export async function keepLastStore(pass: Pass): Promise<void> {
  const { device, ownerId, startedAt } = pass
  const { db, write, receive } = device.database
  const closed = sql`from outbox where tbl = 'tiendas' and cols = '-'`
  const ids = (await db.values<[string]>(sql`select distinct id ${closed}`)).flat()
  if (!ids.length || (await db.$count(tiendas, ownedBy(tiendas, ownerId)))) return
  const stored = await Promise.all(ids.map((id) => findDocument(pass, 'tiendas', id)))
  await write('keepLastStore', (tx) => tx.run(sql`delete ${closed}`))
  await receive(
    {
      tiendas: sortOut(
        stored.flatMap((store) => store ?? []),
        startedAt,
      ).rows,
    },
    {},
  )
}
