import { type SQL, sql } from 'drizzle-orm'
import { PAYMENT_PLANS } from '../../database/tables'
import { TallerAuditAction } from '../audit/movementAudit'
import { centsOf } from '../centsOf'

/**
 * An SQL condition: a sale on credit or layaway was given away, so that no payment will bring in its cost. It counts on
 * the day of the sale then, as for one that was paid at once. `table` is the name that the query gives to
 * `movimientos`.
 */
export function whereGivenAway(table: string): SQL {
  const venta = sql.raw(table)
  return sql`(${venta}.costo_total = 0 and ${venta}.metodo_pago in ${[...PAYMENT_PLANS]}
    and ifnull(${venta}.orden_servicio_id, '') = ''
    and (select total(${centsOf(sql`a.monto`)}) from abonos a
      where a.movimiento_id = ${venta}.id and a.is_deleted = 0) = 0)`
}

/**
 * A select of the sales of a store's repairs that the customer doesn't pay for, as `id` and `fecha`. The cost of a
 * repair counts when payments arrive; here none will, so it counts on `fecha`, the day of the delivery or of the
 * cancellation. A device that comes back under warranty was delivered all the same.
 */
export const freeRepairs = (tiendaId: string): SQL => sql`
  select m.id, iif(o.estado <> 'cancelado' or m.costo_total = 0 and o.fecha_entrega > 0, o.fecha_entrega, ifnull((
    select min(h.fecha) from movimiento_historial h
    where h.orden_servicio_id = o.id and h.tipo_accion = ${TallerAuditAction.CANCELACION}), m.fecha_edicion)) as fecha
  from ordenes_servicio o cross join movimientos m on m.orden_servicio_id = o.id and m.is_deleted = 0
  where o.tienda_id = ${tiendaId} and (o.estado in ('entregado', 'cancelado') or o.fecha_entrega > 0)
    and o.is_deleted = 0
    and (m.costo_total = 0 or o.estado = 'cancelado' and m.metodo_pago in ${[...PAYMENT_PLANS]})
    and not exists (select 1 from abonos a where a.movimiento_id = m.id and a.is_deleted = 0)`
