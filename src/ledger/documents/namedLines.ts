import { and, asc, eq, isNull, or, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/conditions'
import { movimientoProductos as lines, productos, servicios } from '../../database/tables'

/** What a document names, in the order in which it was entered: no components of kits. */
export const queryNamedLines = (movimientoId: string) =>
  db
    .select({
      id: lines.id,
      cantidad: lines.cantidad,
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
    .orderBy(asc(lines.createdAt), asc(lines.id))
