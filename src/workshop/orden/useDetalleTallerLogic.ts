import { and, asc, eq, sql } from 'drizzle-orm'
import { queryAbonos } from '../../customers/planes/planDetailQueries'
import { db, useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { alive } from '../../database/query/conditions'
import { type Abono, movimientoProductos, type OrdenServicio, productos } from '../../database/tables'
import { returnedQuantity } from '../../ledger/documents/returnedGoods'
import { paidBackOf } from '../../ledger/repairs/cancellationNote'
import { priceOf, repairBalance } from '../../ledger/repairs/repairBalance'
import { partsOf } from '../../ledger/repairs/repairParts'
import { type MoneyOfParts, queryMoneyOfParts, repairProfit } from '../../ledger/repairs/repairProfit'
import { queryOrden, queryRepairSale } from '../../ledger/repairs/repairSale'
import { roundMoney, sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'

/** The lines of a repair's sale with their products, also those that are sold no more. */
const queryPartLines = (movimientoId: string) =>
  db
    .select({
      line: movimientoProductos,
      nombre: productos.nombre,
      costo: productos.precioCompraPromedio,
      devuelto: returnedQuantity(sql`${movimientoProductos.id}`),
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
  const money = useLive(ventaId === undefined ? undefined : queryMoneyOfParts(ventaId), { keep: true })
  const { data, error, retry } = joinReads({ found, sales, abonos, lines, money })
  return {
    detail: orden && data && describeOrden(orden, data.abonos, data.lines, data.money[0]!),
    isMissing: found.data?.length === 0,
    error,
    retry,
  }
}

export type OrdenDetail = ReturnType<typeof describeOrden>
export type Refaccion = OrdenDetail['refacciones'][number]

function describeOrden(
  orden: OrdenServicio,
  abonos: Abono[],
  lines: PartLine[],
  [costOfParts, refunded, pagadoEnCambios]: MoneyOfParts,
) {
  const products = new Map(lines.map(({ line, ...producto }) => [line.productoId, producto]))
  const refacciones = partsOf(lines.map(({ line }) => line)).map((part) => {
    const { nombre, costo } = products.get(part.productoId)!
    const costoUnitario = costo ?? 0
    const same = lines.filter(({ line }) => line.productoId === part.productoId)
    return {
      ...part,
      nombre,
      costoUnitario,
      subtotalCosto: roundMoney(costoUnitario * part.cantidad),
      /** So many of them have come back after the delivery. */
      devuelto: sumQuantities(same.map(({ devuelto }) => devuelto)),
    }
  })
  const paidInAbonos = abonos.length ? sumMoney(abonos.map(({ monto }) => monto)) : null
  const { paid, owed } = repairBalance(orden, paidInAbonos)
  const costoReparacion = priceOf(orden, paid)
  const ingreso = sumMoney([costoReparacion, -refunded, pagadoEnCambios])
  const costoRefacciones = roundMoney(costOfParts)
  const gananciaNeta = repairProfit(ingreso, costoRefacciones)
  return {
    // Two phones may both have taken a payment, and written only their own into the order.
    orden: { ...orden, costoReparacion, abono: paid, saldoPendiente: owed },
    abonos,
    reembolso: paidBackOf(orden, refunded),
    /** What he paid where he took better parts for those that he returned. */
    pagadoEnCambios,
    refacciones,
    costoRefacciones,
    gananciaNeta,
    porcentajeMargen: ingreso > 0 ? Math.round((gananciaNeta / ingreso) * 100) : 0,
  }
}
