import { and, eq, or, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { alive } from '../../database/conditions'
import { abonos, type Movimiento, type OrdenServicio, ordenesServicio } from '../../database/tables'
import { fromCents, roundMoney, toCents } from '../../lib/money'

/**
 * What a repair has been paid, and what it still owes. `paidInAbonos` is the sum of its sale's instalments; without any
 * the order itself knows: it was paid at once, or before it had a sale.
 */
export function repairBalance(
  { costoReparacion, abono, estado }: Pick<OrdenServicio, 'costoReparacion' | 'abono' | 'estado'>,
  paidInAbonos: number | null,
) {
  const paid = roundMoney(paidInAbonos ?? abono)
  const owed = estado === 'cancelado' ? 0 : Math.max(0, toCents(costoReparacion) - toCents(paid))
  return { paid, owed: fromCents(owed) }
}

/** The sum of a sale's instalments; nothing when it has none. */
async function sumOfAbonos(reader: Reader, movimientoId: string): Promise<number | null> {
  const [row] = await reader
    .select({ sum: sql<number | null>`sum(${abonos.monto})` })
    .from(abonos)
    .where(and(eq(abonos.movimientoId, movimientoId), alive(abonos)))
  return row!.sum
}

/** Writes into a sale's repair order, if it has one, what its instalments have paid by now. */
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
  const { paid, owed } = repairBalance(orden, (await sumOfAbonos(tx, venta.id)) ?? 0)
  const money = { abono: paid, saldoPendiente: owed }
  await tx.update(ordenesServicio).set(money).where(eq(ordenesServicio.id, orden.id))
  return { ...orden, ...money }
}
