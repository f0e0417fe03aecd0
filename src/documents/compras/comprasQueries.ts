import { eq } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { proveedores } from '../../database/tables'

/** What the chosen supplier is called. One who was deleted meanwhile stays until somebody takes him off. */
export function useProveedorName(id: string | null): string | undefined {
  const { data } = useLive(id ? db.select().from(proveedores).where(eq(proveedores.id, id)) : undefined)
  if (!id) return undefined
  if (!data) return 'Proveedor'
  return data[0] && !data[0].isDeleted ? data[0].nombre : 'Proveedor eliminado'
}
