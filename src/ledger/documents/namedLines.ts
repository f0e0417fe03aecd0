import { and, eq, ne, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { movimientoProductos as lines, productos, servicios } from '../../database/tables'
import { componentsOfLine, hasNoParent } from './kitLines'
import { returnedQuantity } from './returnedGoods'

const cantidad = sql<number>`round(sum(${lines.cantidad}), 6)`

/**
 * The goods of a document in the order in which they were entered, without components of kits. Lines of the same good at the
 * same price are added up: pieces that were added later, or went back on the shelf, have lines of their own.
 */
export const queryNamedLines = (movimientoId: string) =>
  db
    .select({
      id: sql<string>`min(${lines.id})`,
      cantidad,
      precioUnitario: lines.precioUnitario,
      /** So many of them have come back. */
      devuelto: sql<number>`round(sum(${returnedQuantity(sql`${lines.id}`)}), 6)`,
      /** Of a kit what it was sold with, and so which size or colour was chosen. */
      componentes: componentsOfLine,
      /** Nothing when its product is gone. */
      nombre: sql<
        string | null
      >`coalesce(nullif(${lines.nombreManual}, ''), ${productos.nombre}, ${servicios.nombre})`,
    })
    .from(lines)
    .leftJoin(productos, eq(productos.id, lines.productoId))
    .leftJoin(servicios, eq(servicios.id, lines.productoId))
    .where(and(eq(lines.movimientoId, movimientoId), alive(lines), hasNoParent))
    .groupBy(
      sql`coalesce(nullif(${lines.productoId}, ''), ${lines.id})`,
      lines.precioUnitario,
      componentsOfLine,
    )
    .having(ne(cantidad, 0))
    .orderBy(sql`min(${lines.createdAt})`, sql`min(${lines.id})`)
