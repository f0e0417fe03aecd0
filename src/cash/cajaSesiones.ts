import { and, eq, isNull, or } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { Tx } from '../database'
import { ownedBy, sameEverywhere } from '../database/query/conditions'
import { newRecord } from '../database/records/newRecord'
import { cajaSesion, cortesHistoricos } from '../database/tables'
import { readShift } from '../ledger/shifts/shifts'
import { deriveId } from '../lib/ids'
import type { Workplace } from '../session/business/workplace'
import { querySesion } from './cajaQueries'

export type Place = Pick<Workplace, 'ownerId' | 'tiendaId'>

/** The id of a store's till. Makes the till if there is none. */
export async function findOrOpenSesion(tx: Tx, { ownerId, tiendaId }: Place, now: number): Promise<string> {
  const [sesion] = await querySesion(tiendaId, tx)
  if (sesion) return sesion.id
  const [old] = await tx
    .select()
    .from(cajaSesion)
    .where(and(ownedBy(cajaSesion, ownerId), isStoreless(cajaSesion)))
    .orderBy(sameEverywhere(cajaSesion))
    .limit(1)
  if (old) {
    await tx.update(cajaSesion).set({ tiendaId }).where(eq(cajaSesion.id, old.id))
    return old.id
  }
  const { start } = await readShift(tx, tiendaId, now)
  // The id is derived from the store: two phones that are offline make the same till, not two.
  const id = deriveId(ownerId, 'caja', tiendaId)
  await tx.insertOnce(cajaSesion, {
    ...newRecord(ownerId, now),
    id,
    tiendaId,
    createdAt: start,
    updatedAt: now,
    fondoInicial: 0,
    ...NOTHING_EXPECTED,
  })
  return id
}

export const NOTHING_EXPECTED = { efectivoEsperado: 0, tarjetaEsperado: 0, transferenciaEsperado: 0 }

/** Gives cuts without a store, made before there were several, to the store whose till is opened first. */
export const adoptOldCortes = (tx: Tx, { ownerId, tiendaId }: Place) =>
  tx
    .update(cortesHistoricos)
    .set({ tiendaId })
    .where(and(ownedBy(cortesHistoricos, ownerId), isStoreless(cortesHistoricos)))

const isStoreless = ({ tiendaId }: { tiendaId: SQLiteColumn }) => or(isNull(tiendaId), eq(tiendaId, ''))
