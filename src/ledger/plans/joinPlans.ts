import { inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { DocumentType, movimientos, PAYMENT_PLANS } from '../../database/tables'
import { makePlan } from '../repairs/repairSale'

/**
 * Puts sales back on credit that one phone has turned into paid ones while another took an instalment: counted by its
 * total, the sale would swallow that money. What was paid at once becomes an instalment, too. Repairs see to it
 * themselves.
 */
export async function joinPlans(tx: Tx): Promise<void> {
  // Either the new method or the instalment is still in this phone's outbox. Old sales may look the same, and are
  // right.
  const changedHere = sql`select id from outbox where tbl = 'movimientos' and cols || ',' like '%,metodo_pago,%'`
  const paidHere = sql`select a.movimiento_id from outbox o cross join abonos a on a.id = o.id
    where o.tbl = 'abonos' and o.cols = '*'`
  const paidTwice = await tx
    .select()
    .from(movimientos)
    .where(
      sql`${inArray(movimientos.id, sql`(${changedHere} union ${paidHere})`)}
        and tipo_movimiento = ${DocumentType.venta} and metodo_pago not in ${[...PAYMENT_PLANS]} and is_deleted = 0
        and exists (select 1 from abonos a where a.movimiento_id = movimientos.id and a.is_deleted = 0)
        and ifnull(orden_servicio_id, '') = ''
        and not exists (select 1 from ordenes_servicio o where o.movimiento_id = movimientos.id)`,
    )
  for (const venta of paidTwice) await makePlan(tx, venta, venta.costoTotal)
}
