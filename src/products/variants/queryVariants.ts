import { and, asc, eq, getTableColumns } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { productos, stockPorTienda } from '../../database/tables'

/** The variants of a product with what a store has of them, in the order in which they were made. */
export const queryVariants = (parentId: string, tiendaId: string) =>
  db
    .select({ ...getTableColumns(productos), stock: stockPorTienda.stockActual })
    .from(productos)
    .leftJoin(
      stockPorTienda,
      and(eq(stockPorTienda.tiendaId, tiendaId), eq(stockPorTienda.productoId, productos.id)),
    )
    .where(and(eq(productos.parentId, parentId), alive(productos)))
    .orderBy(asc(productos.createdAt), asc(productos.id))
