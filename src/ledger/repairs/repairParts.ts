import { and, eq, gte } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/conditions'
import {
  DocumentType,
  type Movimiento,
  type MovimientoProducto,
  movimientoProductos,
  movimientos,
} from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { Problem } from '../../lib/problems'
import { roundQuantity, sumQuantities } from '../../lib/quantities'
import { readLines } from '../documents/readDocument'
import { updateDocument } from '../documents/updateDocument'
import { openRepairSale, type Repair, readActiveOrden } from './repairSale'

/** The parts in the lines of a repair's sale, each product once. */
export const partsOf = (lines: readonly MovimientoProducto[]) =>
  [...groupBy(lines, ({ productoId }) => productoId).values()]
    .map((same) => ({
      /** Of its first line, by which the part is changed. */
      id: same[0]!.id,
      productoId: same[0]!.productoId,
      cantidad: sumQuantities(same.map(({ cantidad }) => cantidad)),
      precioUnitario: same[0]!.precioUnitario,
    }))
    .filter(({ cantidad }) => cantidad !== 0)

interface PartChange {
  productoId: string
  /** What the product costs today. A part keeps the price that it was first linked at. */
  precioUnitario: number
  /** How many more, or below 0 how many fewer. */
  cantidad: number
}

/**
 * Links parts to a repair, or takes some out. Gives how many of the product it had before, and has now. A line that was
 * there when the shelf was counted stays as it is: what came or went since gets a line of its own.
 */
export async function changeRepairPart(
  tx: Tx,
  ordenId: string,
  { productoId, precioUnitario, cantidad }: PartChange,
): Promise<Repair & { before: number; now: number }> {
  const orden = await readActiveOrden(tx, ordenId)
  // From then on they belong to the customer: they come back as the goods of any sale do.
  if (orden.estado === 'entregado') throw new Problem('La orden ya se entregó en otro dispositivo.')
  const repair = await openRepairSale(tx, orden, { unidadesTotales: cantidad })
  const { venta } = repair
  const lines = (await readLines(tx, venta.id)).filter(
    (line) => !line.isDeleted && line.productoId === productoId,
  )
  const before = partsOf(lines)[0]?.cantidad ?? 0
  const now = Math.max(0, roundQuantity(before + cantidad))
  const change = roundQuantity(now - before)
  const last = lines.at(-1)
  if (!last || (await wasCountedSince(tx, venta, last))) {
    const line = { productoId, cantidad: change, precioUnitario: last?.precioUnitario ?? precioUnitario }
    await updateDocument(tx, venta.id, { lines: change ? [line] : [], audit: null })
  } else {
    const line = { ...last, cantidad: roundQuantity(last.cantidad + change) }
    const loaded = { movimiento: venta, lines: [{ ...last, selectedVariants: {} }], discounts: [] }
    await updateDocument(tx, venta.id, { loaded, lines: line.cantidad ? [line] : [], audit: null })
  }
  return { ...repair, before, now }
}

async function wasCountedSince(tx: Tx, venta: Movimiento, { productoId, createdAt }: MovimientoProducto) {
  const counts = await tx
    .select({ id: movimientos.id })
    .from(movimientoProductos)
    .innerJoin(movimientos, eq(movimientos.id, movimientoProductos.movimientoId))
    .where(
      and(
        eq(movimientoProductos.productoId, productoId!),
        alive(movimientoProductos),
        eq(movimientos.tipoMovimiento, DocumentType.comprobacion),
        eq(movimientos.tiendaId, venta.tiendaId),
        gte(movimientos.fecha, createdAt || venta.fecha),
        alive(movimientos),
      ),
    )
    .limit(1)
  return counts.length > 0
}
