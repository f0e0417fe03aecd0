import { and, inArray, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import {
  abonos,
  isPaymentPlan,
  type OrdenServicio,
  ordenesServicio,
  WorkshopSaleState,
} from '../../database/tables'
import { differences } from '../../lib/differences'
import { toCents } from '../../lib/money'
import { updateDocument } from '../documents/updateDocument'
import { repairBalance, saveOrden, sumOfAbonos } from './repairBalance'
import {
  correctedAbonoId,
  firstAbonoId,
  followOrden,
  makePlan,
  type Repair,
  readRepairSale,
} from './repairSale'

/**
 * Corrects the repairs that two phones have changed at the same time: both took a payment, or one changed the price
 * while the other made the sale. Each worked out what is owed without the other's change. The phone that still has to
 * send its order does it, once it has received the other's rows.
 */
export async function joinRepairs(tx: Tx): Promise<void> {
  const unsent = sql`(select id from outbox where tbl = 'ordenes_servicio')`
  for (const orden of await tx.select().from(ordenesServicio).where(inArray(ordenesServicio.id, unsent))) {
    if (orden.isDeleted) continue
    const venta = await readRepairSale(tx, orden)
    if (venta) await joinSale(tx, { orden, venta })
    else await joinBalance(tx, orden)
  }
}

async function joinSale(tx: Tx, repair: Repair) {
  const { orden, venta } = repair
  const isCancelled = venta.estadoCompra === WorkshopSaleState.cancelada
  if (isCancelled && orden.estado !== 'cancelado') {
    // The other phone has cancelled the repair and paid the customer back: it stays cancelled.
    return void (await saveOrden(tx, orden, { estado: 'cancelado' }))
  }
  if (!isCancelled && orden.estado === 'cancelado') {
    // The order had no sale yet when it was cancelled here; the other phone has made one.
    await updateDocument(tx, venta.id, { estadoCompra: WorkshopSaleState.cancelada, audit: null })
  }
  const paid = await findPaidAtOnce(tx, repair)
  if (paid !== undefined) await followOrden(tx, { orden, venta: await makePlan(tx, venta, paid) })
  else if (await differsFromOrden(tx, repair)) await followOrden(tx, repair)
  else await joinBalance(tx, orden)
}

/**
 * Whether the sale no longer fits its order: it has another price, or something is owed again though it isn't on
 * credit.
 */
async function differsFromOrden(tx: Tx, { orden, venta }: Repair): Promise<boolean> {
  if (orden.estado === 'cancelado') return false
  const paid = await sumOfAbonos(tx, venta.id)
  // A sale from an older version that was paid at once has no instalments: its total is what was paid.
  if (paid === null && !isPaymentPlan(venta)) return false
  const { owed } = repairBalance(orden, paid)
  return venta.costoTotal !== orden.costoReparacion || (owed > 0 && !isPaymentPlan(venta))
}

async function joinBalance(tx: Tx, orden: OrdenServicio) {
  const { paid, owed } = repairBalance(orden, await sumOfAbonos(tx, orden.movimientoId ?? ''))
  const changes = differences(orden, { abono: paid, saldoPendiente: owed })
  if (Object.keys(changes).length) await saveOrden(tx, orden, changes)
}

/**
 * What a phone with an older version took at once when it delivered the repair, while another phone took an instalment
 * or changed the price. The sale counts by its instalments then, so that payment has to become one of them, or it is
 * lost. Undefined when nothing is missing. Looks only at what this phone hasn't sent yet: older sales may look the
 * same, and are right.
 */
async function findPaidAtOnce(tx: Tx, { orden, venta }: Repair): Promise<number | undefined> {
  const firstAbono = and(inArray(abonos.id, [firstAbonoId(venta), correctedAbonoId(venta)]), alive(abonos))
  if (isPaymentPlan(venta) || (await tx.$count(abonos, firstAbono))) return undefined
  const unsent = (table: string, id: string) =>
    sql`select group_concat(cols, '') || ',' from outbox where tbl = ${table} and id = ${id}`
  // A repair that costs nothing takes a method, too, when it is delivered: then nothing was paid at once.
  const totalThere = sql`select values_before->>'costo_total' from outbox
    where tbl = 'movimientos' and id = ${venta.id} and values_before is not null order by seq limit 1`
  const [row] = await tx.values<
    [columns: string | null, ofOrden: string | null, total: number, hasNewAbonos: number]
  >(sql`select (${unsent('movimientos', venta.id)}), (${unsent('ordenes_servicio', orden.id)}),
    ifnull((${totalThere}), ${venta.costoTotal}), exists (
      select 1 from abonos a join outbox o on o.tbl = 'abonos' and o.id = a.id
      where a.movimiento_id = ${venta.id} and a.is_deleted = 0)`)
  const [columns, ofOrden, total, hasNewAbonos] = row!
  const wasSettledHere = !!columns?.includes(',metodo_pago,')
  if ((await sumOfAbonos(tx, venta.id)) !== null) {
    if (wasSettledHere) return ofOrden?.includes(',abono,') ? orden.abono : undefined
    return (hasNewAbonos && total) || undefined
  }
  const isRepriced = toCents(orden.abono) !== toCents(venta.costoTotal)
  return isRepriced && (wasSettledHere || columns?.includes(',costo_total,')) ? orden.abono : undefined
}
