import { asc, eq, sql } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { ownedBy } from '../../database/conditions'
import { proveedores } from '../../database/tables'

/** All suppliers of a business, by name. */
export const queryProveedores = (ownerId: string) =>
  db
    .select()
    .from(proveedores)
    .where(ownedBy(proveedores, ownerId))
    .orderBy(asc(sql`${proveedores.nombre} collate nocase`))

/** What the chosen supplier is called. One who was deleted meanwhile stays until somebody takes him off. */
export function useProveedorName(id: string | null): string | undefined {
  const { data } = useLive(id ? db.select().from(proveedores).where(eq(proveedores.id, id)) : undefined)
  if (!id || !data) return undefined
  return data[0] && !data[0].isDeleted ? data[0].nombre : 'Proveedor eliminado'
}
