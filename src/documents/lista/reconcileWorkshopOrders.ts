import { and, eq, isNull, notExists, or, sql } from 'drizzle-orm'
import { db, write } from '../../database'
import { alive } from '../../database/query/conditions'
import { movimientos, type OrdenServicio, ordenesServicio, WorkshopSaleState } from '../../database/tables'
import { openRepairSale, readOrden } from '../../ledger/repairs/repairSale'
import { toCents } from '../../lib/money'
import { takeTurns } from '../../lib/takeTurns'

/** An order that was delivered or paid for, that names no sale, and that no sale names. */
const lacksSale = and(
  or(isNull(ordenesServicio.movimientoId), eq(ordenesServicio.movimientoId, '')),
  or(eq(ordenesServicio.estado, 'entregado'), sql`${ordenesServicio.abono} > 0`),
  notExists(
    db
      .select({ id: movimientos.id })
      .from(movimientos)
      .where(eq(movimientos.ordenServicioId, ordenesServicio.id)),
  ),
)

/** How many repairs are mended in one write. Each write draws the open lists anew. */
const AT_ONCE = 200

const inTurn = takeTurns()

/** Mends what older versions left behind: repairs without the sale that carries their money. One run at a time. */
export const reconcileWorkshopOrders = (tiendaId: string): Promise<void> =>
  inTurn(() => reconcile(tiendaId)).catch((error) =>
    console.error('[documentos] repairs without a sale:', error),
  )

async function reconcile(tiendaId: string) {
  const orders = await db
    .select({ id: ordenesServicio.id })
    .from(ordenesServicio)
    .where(and(eq(ordenesServicio.tiendaId, tiendaId), alive(ordenesServicio), lacksSale))
  for (let start = 0; start < orders.length; start += AT_ONCE) {
    await write('reconcileWorkshopOrders', async (tx) => {
      for (const { id } of orders.slice(start, start + AT_ONCE)) {
        const orden = await readOrden(tx, id)
        // Another run, or the workshop, may have been faster.
        if (!orden.movimientoId) await openRepairSale(tx, orden, describe(orden))
      }
    })
  }
}

const describe = ({ estado, saldoPendiente }: OrdenServicio) => ({
  metodoPago: estado === 'entregado' && toCents(saldoPendiente) <= 0 ? 'contado' : 'apartado',
  estadoCompra: estado === 'cancelado' ? WorkshopSaleState.cancelada : WorkshopSaleState.completada,
})
