import { nameOf } from '../../cart/saleCart'
import { db, type Reader, write } from '../../database'
import { DocumentType, type Movimiento, type ReturnRefundInfo } from '../../database/tables'
import type { AuditDetails } from '../../ledger/audit/auditDetails'
import { countsByAbonos } from '../../ledger/countsByAbonos'
import { createDocument } from '../../ledger/documents/createDocument'
import { queryPlan } from '../../ledger/plans/planQueries'
import { sumOfAbonos } from '../../ledger/repairs/repairBalance'
import { readSoldGoods } from '../../ledger/returns/returnableLines'
import { plainMoney, toCents } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../../session/business/permissions'
import { workplaceIn } from '../../session/business/workplace'
import {
  asksForTill,
  countUnits,
  type Devolucion,
  type ReturnedSale,
  requireOneSale,
  returnTotals,
  toLines,
} from './devolucion'

/** Reads a sale that goods are returned from. Inside a write pass its `tx`. */
export async function readReturnedSale(movimientoId: string, reader: Reader = db): Promise<ReturnedSale> {
  const [plan] = await queryPlan(movimientoId, reader)
  if (!plan)
    throw new Problem('Esta venta ya no existe: es posible que se haya eliminado en otro dispositivo.')
  const hasAbonos = (await sumOfAbonos(reader, movimientoId)) !== null
  return {
    ...plan,
    countsByAbonos: countsByAbonos(plan, hasAbonos),
    goods: await readSoldGoods(reader, movimientoId),
  }
}

/** Saves a return as it was shown, in the store where it was begun: goods, money and the trail of who did it. */
export async function createDevolucion(
  devolucion: Devolucion,
  openedInTiendaId?: string,
): Promise<Movimiento> {
  await requirePermission('devoluciones_crear')
  const { tiendaId } = await workplaceIn(openedInTiendaId)
  const { cartItems, exchangeItems, metodoPago, comentarios } = devolucion
  if (!cartItems.length) throw new Problem('Agrega al menos un producto devuelto.')
  const shown = returnTotals(devolucion)
  // The switch may have been turned off before it was hidden: then money that the customer pays would miss the till.
  const descontarCaja = devolucion.descontarCaja || !asksForTill(devolucion, shown)
  const refund: ReturnRefundInfo = { montoReembolsado: shown.refundAmount, descontarCaja }
  return write('guardarDevolucion', async (tx) => {
    const sales = new Map<string, ReturnedSale>()
    for (const { sale } of cartItems) {
      if (!sales.has(sale.id)) sales.set(sale.id, await readReturnedSale(sale.id, tx))
    }
    requireOneSale([...sales.values()])
    const now = returnTotals({
      ...devolucion,
      cartItems: cartItems.map((item) => ({ ...item, sale: sales.get(item.sale.id)! })),
    })
    const isSame = (key: 'returnedTotal' | 'refundAmount') => toCents(now[key]) === toCents(shown[key])
    if (!isSame('returnedTotal') || !isSame('refundAmount')) {
      throw new Problem(
        'La venta cambió mientras tanto. Vuelve a agregar sus productos para ver los importes.',
      )
    }
    return createDocument(tx, {
      tipoMovimiento: DocumentType.devolucion,
      tiendaId,
      clienteId: cartItems[0]!.line.venta.clienteId,
      metodoPago,
      comentarios,
      estadoCompra: JSON.stringify(refund),
      descontadoDeDeuda: now.deducted,
      costoTotal: shown.netDifference,
      unidadesTotales: countUnits([...cartItems, ...exchangeItems]),
      lines: toLines(devolucion, shown.values),
      audit: describe(devolucion, shown),
    })
  })
}

function describe(
  { cartItems, exchangeItems }: Devolucion,
  { netDifference, values }: ReturnType<typeof returnTotals>,
): AuditDetails {
  const [returned, given] = [countUnits(cartItems), countUnits(exchangeItems)]
  return {
    resumen: `Devolución/Cambio procesado: ${returned} devueltas, ${given} entregadas (Diferencia: ${plainMoney(netDifference)})`,
    totalAnterior: 0,
    totalNuevo: netDifference,
    diferenciaTotal: netDifference,
    unidadesAnterior: returned,
    unidadesNuevo: given,
    diferenciaUnidades: given - returned,
    productosModificados: [
      ...cartItems.map(({ product, line, quantity }) => {
        const price = (values.get(line.id) ?? 0) / quantity
        return {
          nombre: product.nombre || 'Producto devuelto',
          cantidadAnterior: line.cantidadOriginal,
          cantidadNueva: Math.max(0, line.cantidadOriginal - quantity),
          diferenciaCantidad: -quantity,
          precioAnterior: price,
          precioNuevo: price,
          tipo: 'eliminado' as const,
        }
      }),
      ...exchangeItems.map((item) => ({
        nombre: nameOf(item, 'Producto de cambio'),
        cantidadAnterior: 0,
        cantidadNueva: item.quantity,
        diferenciaCantidad: item.quantity,
        precioAnterior: 0,
        precioNuevo: item.price,
        tipo: 'agregado' as const,
      })),
    ],
  }
}
