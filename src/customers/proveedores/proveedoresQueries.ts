import { and, eq } from 'drizzle-orm'
import { db } from '../../database'
import { alive, ownedBy } from '../../database/query/conditions'
import { nameOrder } from '../../database/query/textMatch'
import { proveedores } from '../../database/tables'

export const queryProveedor = (id: string) =>
  db
    .select()
    .from(proveedores)
    .where(and(eq(proveedores.id, id), alive(proveedores)))

/** All suppliers of a business, by name. */
export const queryProveedores = (ownerId: string) =>
  db.select().from(proveedores).where(ownedBy(proveedores, ownerId)).orderBy(nameOrder(proveedores.nombre))
