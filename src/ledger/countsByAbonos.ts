import { type SQL, sql } from 'drizzle-orm'
import { isPaymentPlan, type Movimiento, PAYMENT_PLANS } from '../database/tables'

/**
 * Whether a sale counts by its instalments, each on its own day, and not by its total on the day of the sale. It is
 * never both: on credit and layaway the instalments count, and for a repair as soon as it has any.
 */
export const countsByAbonos = (
  venta: Pick<Movimiento, 'tipoMovimiento' | 'metodoPago' | 'ordenServicioId'>,
  hasAbonos: boolean,
): boolean => isPaymentPlan(venta) || (!!venta.ordenServicioId && hasAbonos)

/** The same as a condition on the sales of a query, which may call their table by another name. */
export function whereCountsByAbonos(table = 'movimientos'): SQL {
  const venta = sql.raw(table)
  return sql`(${venta}.metodo_pago in ${[...PAYMENT_PLANS]} or ifnull(${venta}.orden_servicio_id, '') <> '' and exists
    (select 1 from abonos where abonos.movimiento_id = ${venta}.id and abonos.is_deleted = 0))`
}
