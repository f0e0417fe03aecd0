import { and, eq } from 'drizzle-orm'
import { db } from '../../database'
import { alive, ownedBy } from '../../database/query/conditions'
import { contactSearch } from '../../database/query/textMatch'
import { proveedores } from '../../database/tables'

export const queryProveedor = (id: string) =>
  db
    .select()
    .from(proveedores)
    .where(and(eq(proveedores.id, id), alive(proveedores)))

/** The suppliers of a business that a search finds; without one all of them, by name. */
export function queryProveedores(ownerId: string, search = '') {
  const { where, order } = contactSearch(proveedores, search)
  return db
    .select()
    .from(proveedores)
    .where(and(ownedBy(proveedores, ownerId), where))
    .orderBy(...order)
}
