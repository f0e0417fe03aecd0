import { and, asc, eq, isNull, or, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { movimientoProductos as lines, productos, ReturnLineKind, servicios } from '../../database/tables'
import { returnsOf } from './returnQueries'

/** What customers got in exchange for goods of a sale, without components of kits. */
export const queryExchangedGoods = (ventaId: string) =>
  db
    .select({
      id: lines.id,
      cantidad: lines.cantidad,
      precioUnitario: lines.precioUnitario,
      nombre: sql<string>`coalesce(${productos.nombre}, ${servicios.nombre}, 'Artículo Desconocido')`,
    })
    .from(lines)
    .leftJoin(productos, eq(productos.id, lines.productoId))
    .leftJoin(servicios, eq(servicios.id, lines.productoId))
    .where(
      and(
        sql`${lines.movimientoId} in (${returnsOf(sql`${ventaId}`)})`,
        eq(lines.nombreManual, ReturnLineKind.cambio),
        or(isNull(lines.parentId), eq(lines.parentId, '')),
        alive(lines),
      ),
    )
    .orderBy(asc(lines.createdAt), asc(lines.id))
export type ExchangedGood = Awaited<ReturnType<typeof queryExchangedGoods>>[number]
