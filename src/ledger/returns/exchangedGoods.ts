import { and, asc, eq, gt, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import {
  movimientoProductos as lines,
  movimientos,
  productos,
  ReturnLineKind,
  servicios,
} from '../../database/tables'
import { formatDate } from '../../lib/dates'
import { componentsOfLine, hasNoParent } from '../documents/kitLines'
import { methodName } from '../documents/methodName'
import { returnsOf } from './returnQueries'

/** What customers got in exchange for goods of a sale, without components of kits. */
export const queryExchangedGoods = (ventaId: string) =>
  db
    .select({
      id: lines.id,
      cantidad: lines.cantidad,
      precioUnitario: lines.precioUnitario,
      componentes: componentsOfLine,
      nombre: sql<string>`coalesce(${productos.nombre}, ${servicios.nombre}, 'Artículo Desconocido')`,
    })
    .from(lines)
    .leftJoin(productos, eq(productos.id, lines.productoId))
    .leftJoin(servicios, eq(servicios.id, lines.productoId))
    .where(
      and(
        sql`${lines.movimientoId} in (${returnsOf(sql`${ventaId}`)})`,
        eq(lines.nombreManual, ReturnLineKind.cambio),
        hasNoParent,
        alive(lines),
      ),
    )
    .orderBy(asc(lines.createdAt), asc(lines.id))
export type ExchangedGood = Awaited<ReturnType<typeof queryExchangedGoods>>[number]

/** What a customer paid at once where the goods that he got in exchange cost more than those that came back. */
export const queryExchangePayments = (ventaId: string) =>
  db
    .select({
      id: movimientos.id,
      fecha: movimientos.fecha,
      metodoPago: movimientos.metodoPago,
      monto: movimientos.costoTotal,
    })
    .from(movimientos)
    .where(and(sql`${movimientos.id} in (${returnsOf(sql`${ventaId}`)})`, gt(movimientos.costoTotal, 0)))
    .orderBy(asc(movimientos.fecha), asc(movimientos.id))
export type ExchangePayment = Awaited<ReturnType<typeof queryExchangePayments>>[number]

/** Names what was paid in an exchange: "Diferencia pagada 16 jun 2027, Efectivo". */
export const describeExchangePayment = ({ fecha, metodoPago }: ExchangePayment) =>
  `Diferencia pagada ${formatDate(fecha)}${metodoPago && `, ${methodName(metodoPago)}`}`
