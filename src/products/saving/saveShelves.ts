import { and, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { productoUbicaciones } from '../../database/tables'
import { openBusiness } from '../../session/business/workplace'

/**
 * Puts a product on shelves, and takes it off those that its form had shown and has no more. All others stay: those of
 * other stores, and what somebody has added meanwhile.
 */
export async function saveShelves(
  tx: Tx,
  productoId: string,
  { before, after }: { before: readonly string[]; after: readonly string[] },
): Promise<void> {
  const isTaken = (id: string) => before.includes(id) && !after.includes(id)
  const added = after.filter((id) => !before.includes(id))
  if (!added.length && !before.some(isTaken)) return
  const links = await tx
    .select()
    .from(productoUbicaciones)
    .where(and(eq(productoUbicaciones.productoId, productoId), alive(productoUbicaciones)))
  const linked = new Set(links.map(({ ubicacionId }) => ubicacionId))
  await tx.upsert(productoUbicaciones, [
    ...links.filter(({ ubicacionId }) => isTaken(ubicacionId)).map((link) => ({ ...link, isDeleted: true })),
    ...[...new Set(added)]
      .filter((id) => !linked.has(id))
      .map((ubicacionId) => ({ ...newRecord(openBusiness()), productoId, ubicacionId })),
  ])
}
