import { and, eq } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/conditions'
import { proveedores } from '../../database/tables'

export const queryProveedor = (id: string) =>
  db
    .select()
    .from(proveedores)
    .where(and(eq(proveedores.id, id), alive(proveedores)))
