import { and, asc, eq } from 'drizzle-orm'
import { queryAbonos } from '../../customers/planes/planDetailQueries'
import { db, useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { alive } from '../../database/query/conditions'
import { type Abono, movimientoProductos, type OrdenServicio, productos } from '../../database/tables'
import { paidBackOf } from '../../ledger/repairs/cancellationNote'
import { priceOf, repairBalance } from '../../ledger/repairs/repairBalance'
import { partsOf } from '../../ledger/repairs/repairParts'
import { repairProfit } from '../../ledger/repairs/repairProfit'
import { queryOrden, queryRepairSale } from '../../ledger/repairs/repairSale'
import { queryRefunded } from '../../ledger/returns/returnQueries'
import { roundMoney, sumMoney } from '../../lib/money'

/** The lines of a repair's sale with their products, also those that are sold no more. */
const queryPartLines = (movimientoId: string) =>
  db
    .select({
      line: movimientoProductos,
      nombre: productos.nombre,
      costo: productos.precioCompraPromedio,
    })
    .from(movimientoProductos)
    .innerJoin(productos, eq(productos.id, movimientoProductos.productoId))
    .where(and(eq(movimientoProductos.movimientoId, movimientoId), alive(movimientoProductos)))
    .orderBy(asc(movimientoProductos.createdAt), asc(movimientoProductos.id))

type PartLine = Awaited<ReturnType<typeof queryPartLines>>[number]

/** An order with all that people ask about it: what was used, what was paid, what is owed, what it brings. */
export function useDetalleTallerLogic(ordenId: string) {
  const found = useLive(queryOrden(db, ordenId))
  const orden = found.data?.[0]
  // With its first part an order gets a sale: the page stays while that is read.
  const sales = useLive(orden && queryRepairSale(db, orden), { keep: true })
  const ventaId = sales.data && (sales.data[0]?.id ?? '')
  const abonos = useLive(ventaId === undefined ? undefined : queryAbonos(ventaId), { keep: true })
  const lines = useLive(ventaId === undefined ? undefined : queryPartLines(ventaId), { keep: true })
  // The page waits for all of them: somebody who sees no parts, only because they aren't read yet, links them again.
  const refunds = useLive(ventaId === undefined ? undefined : queryRefunded(ventaId), { keep: true })
  const { data, error, retry } = joinReads({ found, sales, abonos, lines, refunds })
  return {
    detail: orden && data && describeOrden(orden, data.abonos, data.lines, data.refunds[0]?.[0]),
    isMissing: found.data?.length === 0,
    error,
    retry,
  }
}

export type OrdenDetail = ReturnType<typeof describeOrden>
export type Refaccion = OrdenDetail['refacciones'][number]

function describeOrden(orden: OrdenServicio, abonos: Abono[], lines: PartLine[], refundedForParts = 0) {
  const products = new Map(lines.map(({ line, ...producto }) => [line.productoId, producto]))
  const refacciones = partsOf(lines.map(({ line }) => line)).map((part) => {
    const { nombre, costo } = products.get(part.productoId)!
    const costoUnitario = costo ?? 0
    return { ...part, nombre, costoUnitario, subtotalCosto: roundMoney(costoUnitario * part.cantidad) }
  })
  const costoRefacciones = sumMoney(refacciones.map(({ subtotalCosto }) => subtotalCosto))
  const paidInAbonos = abonos.length ? sumMoney(abonos.map(({ monto }) => monto)) : null
  const { paid, owed } = repairBalance(orden, paidInAbonos)
  const costoReparacion = priceOf(orden, paid)
  const gananciaNeta = repairProfit(costoReparacion, costoRefacciones)
  return {
    // Two phones may both have taken a payment, and written only their own into the order.
    orden: { ...orden, costoReparacion, abono: paid, saldoPendiente: owed },
    abonos,
    reembolso: paidBackOf(orden, refundedForParts),
    refacciones,
    costoRefacciones,
    gananciaNeta,
    porcentajeMargen: costoReparacion > 0 ? Math.round((gananciaNeta / costoReparacion) * 100) : 100,
  }
}
