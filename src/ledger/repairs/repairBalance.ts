import { and, eq, or, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { subSelect } from '../../database/query/subSelect'
import {
  abonos,
  type Movimiento,
  movimientos,
  type OrdenServicio,
  ordenesServicio,
} from '../../database/tables'
import { fromCents, roundMoney, toCents } from '../../lib/money'

/** What the customer of a repair has paid, and what he owes or gets back. */
export interface RepairBalance {
  paid: number
  owed: number
  /** What he has paid above the price, which was lowered afterwards: he gets it back. */
  inFavour: number
  /** A price was agreed, and exactly that was paid. */
  isSettled: boolean
}

/** What a repair costs. Older versions delivered reviews without a price: what was paid for one is its price. */
export const priceOf = (
  { costoReparacion, estado }: Pick<OrdenServicio, 'costoReparacion' | 'estado'>,
  paid: number,
): number => costoReparacion || (estado === 'entregado' ? paid : 0)

/**
 * What was paid for a repair, and what is still owed. `paidInAbonos` is the sum of its sale's instalments, null when
 * there are none. Then the order's own `abono` counts: it was paid at once, or before the order had a sale. While no
 * price was agreed nobody owes anything.
 */
export function repairBalance(
  orden: Pick<OrdenServicio, 'costoReparacion' | 'abono' | 'estado'>,
  paidInAbonos: number | null = null,
): RepairBalance {
  const paid = roundMoney(paidInAbonos ?? orden.abono)
  const price = toCents(priceOf(orden, paid))
  const isOpen = orden.estado !== 'cancelado' && price > 0
  const left = isOpen ? price - toCents(paid) : 0
  return {
    paid,
    owed: fromCents(Math.max(0, left)),
    inFavour: fromCents(Math.max(0, -left)),
    isSettled: isOpen && left === 0,
  }
}

/** Whether the price of a repair is still to be agreed. Until then the customer may pay any amount in advance. */
export const isUnpriced = ({
  costoReparacion,
  estado,
}: Pick<OrdenServicio, 'costoReparacion' | 'estado'>): boolean =>
  toCents(costoReparacion) === 0 && estado !== 'entregado' && estado !== 'cancelado'

/** The sum of a sale's instalments; null when it has none, or was deleted. */
export async function sumOfAbonos(reader: Reader, movimientoId: string): Promise<number | null> {
  const [row] = await reader
    .select({ sum: sql<number | null>`sum(${abonos.monto})` })
    .from(abonos)
    .innerJoin(movimientos, eq(movimientos.id, abonos.movimientoId))
    .where(and(eq(abonos.movimientoId, movimientoId), alive(abonos), alive(movimientos)))
  return row!.sum
}

/** `sumOfAbonos` as a column, for a `select` of orders. */
export const paidInAbonos = subSelect<number | null>`select sum(a.monto) from abonos a
  join movimientos m on m.id = a.movimiento_id and m.is_deleted = 0
  where a.movimiento_id = ${ordenesServicio.movimientoId} and a.is_deleted = 0`

/**
 * Changes an order, and writes into it what was paid and is owed by now. An `abono` among the changes counts only while
 * its sale has no instalments.
 */
export async function saveOrden(
  tx: Tx,
  before: OrdenServicio,
  changes: Partial<OrdenServicio>,
): Promise<OrdenServicio> {
  const orden = { ...before, ...changes }
  const { paid, owed } = repairBalance(orden, await sumOfAbonos(tx, orden.movimientoId ?? ''))
  const all = { ...changes, abono: paid, saldoPendiente: owed }
  await tx.update(ordenesServicio).set(all).where(eq(ordenesServicio.id, orden.id))
  return { ...orden, ...all }
}

/**
 * Writes what was paid and is owed by now into the repair order of a sale, if it has one. Belongs into each write that
 * takes or deletes an instalment.
 */
export async function updatePaidOrden(
  tx: Tx,
  venta: Pick<Movimiento, 'id' | 'ordenServicioId'>,
): Promise<OrdenServicio | undefined> {
  const [orden] = await tx
    .select()
    .from(ordenesServicio)
    .where(
      and(
        // Old sales don't name their order.
        or(eq(ordenesServicio.id, venta.ordenServicioId ?? ''), eq(ordenesServicio.movimientoId, venta.id)),
        alive(ordenesServicio),
      ),
    )
  // The order may have got another sale since.
  if (!orden || (orden.movimientoId && orden.movimientoId !== venta.id)) return
  return saveOrden(tx, orden, { movimientoId: venta.id, abono: 0 })
}
