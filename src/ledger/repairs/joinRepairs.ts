import { inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { isPaymentPlan, ordenesServicio } from '../../database/tables'
import { differences } from '../../lib/differences'
import { repairBalance, saveOrden, sumOfAbonos } from './repairBalance'
import { followOrden, readRepairSale } from './repairSale'

/**
 * Two phones have each taken a payment for a repair, or one has changed the price while the other made its sale: each
 * reckoned without the other. Whoever still has to send the order brings it and its sale into line.
 */
export async function joinRepairs(tx: Tx): Promise<void> {
  const unsent = sql`(select id from outbox where tbl = 'ordenes_servicio')`
  for (const orden of await tx.select().from(ordenesServicio).where(inArray(ordenesServicio.id, unsent))) {
    if (orden.isDeleted) continue
    const venta = await readRepairSale(tx, orden)
    const isPriced = !venta || !isPaymentPlan(venta) || venta.costoTotal === orden.costoReparacion
    if (venta && !isPriced && orden.estado !== 'cancelado') {
      await followOrden(tx, { orden, venta })
      continue
    }
    const { paid, owed } = repairBalance(orden, await sumOfAbonos(tx, orden.movimientoId ?? ''))
    const changes = differences(orden, { abono: paid, saldoPendiente: owed })
    if (Object.keys(changes).length) await saveOrden(tx, orden, changes)
  }
}
