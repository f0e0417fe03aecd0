import { type SQL, sql } from 'drizzle-orm'
import { isPaymentPlan, type Movimiento, PAYMENT_PLANS } from '../database/tables'

/**
 * Whether a sale brings in money by its instalments, each on its own day. Otherwise its total counts on the day of the
 * sale; never both. Sales on credit and layaway count by instalments, and those of repairs as soon as there is one.
 */
export const countsByAbonos = (
  venta: Pick<Movimiento, 'tipoMovimiento' | 'metodoPago' | 'ordenServicioId'>,
  hasAbonos: boolean,
): boolean => isPaymentPlan(venta) || (!!venta.ordenServicioId && hasAbonos)

/** `countsByAbonos` as an SQL condition. `table` is the name that the query gives to `movimientos`. */
export function whereCountsByAbonos(table = 'movimientos'): SQL {
  const venta = sql.raw(table)
  return sql`(${venta}.metodo_pago in ${[...PAYMENT_PLANS]} or ifnull(${venta}.orden_servicio_id, '') <> '' and exists
    (select 1 from abonos where abonos.movimiento_id = ${venta}.id and abonos.is_deleted = 0))`
}
