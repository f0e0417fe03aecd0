import { and, eq, type SQL } from 'drizzle-orm'
import type { Tx } from '../../database'
import { bothVersions } from '../../database/cloud/handovers'
import { type Movimiento, movimientos } from '../../database/tables'

/** A document before two phones changed it, as this phone has made it, and as the other one has. */
export type Versions = Record<'before' | 'here' | 'there', Movimiento>

interface ChangedTwice {
  /** The document with the changes of both. */
  documento: Movimiento
  versions: Versions
}

/** Reads the documents of which two phones have said different things, and that fulfil a condition. */
export async function readChangedTwice(tx: Tx, condition: SQL | undefined): Promise<ChangedTwice[]> {
  const { before, here, there } = bothVersions
  const rows = await tx
    .select({ documento: movimientos, before, here, there })
    .from(bothVersions)
    // SQLite keeps the order of a cross join. Else it would read all sales of the shop to find these few.
    .crossJoin(movimientos)
    .where(and(eq(movimientos.id, bothVersions.id), condition))
  return rows.map(({ documento, ...versions }) => ({ documento, versions: versions as Versions }))
}
