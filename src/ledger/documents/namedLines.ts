import { and, eq, isNull, ne, or, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { movimientoProductos as lines, productos, servicios } from '../../database/tables'

const cantidad = sql<number>`round(sum(${lines.cantidad}), 6)`

/**
 * What a document names, in the order in which it was entered: no components of kits. More of a good, and what went back on
 * the shelf, stand on lines of their own: here they are one.
 */
export const queryNamedLines = (movimientoId: string) =>
  db
    .select({
      id: sql<string>`min(${lines.id})`,
      cantidad,
      precioUnitario: lines.precioUnitario,
      /** Nothing when its product is gone. */
      nombre: sql<
        string | null
      >`coalesce(nullif(${lines.nombreManual}, ''), ${productos.nombre}, ${servicios.nombre})`,
    })
    .from(lines)
    .leftJoin(productos, eq(productos.id, lines.productoId))
    .leftJoin(servicios, eq(servicios.id, lines.productoId))
    .where(
      and(
        eq(lines.movimientoId, movimientoId),
        alive(lines),
        or(isNull(lines.parentId), eq(lines.parentId, '')),
      ),
    )
    .groupBy(sql`coalesce(nullif(${lines.productoId}, ''), ${lines.id})`, lines.precioUnitario)
    .having(ne(cantidad, 0))
    .orderBy(sql`min(${lines.createdAt})`, sql`min(${lines.id})`)
