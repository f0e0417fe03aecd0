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

/** What stands between the shop and the customer of a repair. */
export interface RepairBalance {
  paid: number
  owed: number
  /** What he has paid too much, since the price fell below it. */
  inFavour: number
  /** Nobody owes anything, and a price was agreed. */
  isSettled: boolean
}

/**
 * What a repair has paid, and what it still owes. `paidInAbonos` is the sum of its sale's instalments; without any the
 * order itself knows: it was paid at once, or before it had a sale. While no price was agreed nobody owes anything.
 */
export function repairBalance(
  { costoReparacion, abono, estado }: Pick<OrdenServicio, 'costoReparacion' | 'abono' | 'estado'>,
  paidInAbonos: number | null = null,
): RepairBalance {
  const paid = roundMoney(paidInAbonos ?? abono)
  const isOpen = estado !== 'cancelado' && toCents(costoReparacion) > 0
  const left = isOpen ? toCents(costoReparacion) - toCents(paid) : 0
  return {
    paid,
    owed: fromCents(Math.max(0, left)),
    inFavour: fromCents(Math.max(0, -left)),
    isSettled: isOpen && left === 0,
  }
}

/** The sum of a sale's instalments; nothing when it has none, or was deleted with them. */
export async function sumOfAbonos(reader: Reader, movimientoId: string): Promise<number | null> {
  const [row] = await reader
    .select({ sum: sql<number | null>`sum(${abonos.monto})` })
    .from(abonos)
    .innerJoin(movimientos, eq(movimientos.id, abonos.movimientoId))
    .where(and(eq(abonos.movimientoId, movimientoId), alive(abonos), alive(movimientos)))
  return row!.sum
}

/** The same in any `select` of orders. */
export const paidInAbonos = subSelect<number | null>`select sum(a.monto) from abonos a
  join movimientos m on m.id = a.movimiento_id and m.is_deleted = 0
  where a.movimiento_id = ${ordenesServicio.movimientoId} and a.is_deleted = 0`

/** Changes an order, and with it what it has paid and owes by now. `abono` counts only without instalments. */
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

/** After an instalment was taken or deleted, wherever: the repair order of its sale, if it has one, follows. */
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
