import { eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import {
  type Movimiento,
  type MovimientoProducto,
  movimientoProductos,
  movimientos,
  TransferSide,
} from '../../database/tables'
import { deriveId } from '../../lib/ids'
import { Problem } from '../../lib/problems'
import { readLines } from './readDocument'
import { saveRows } from './saveRows'

const INCOMING = 'entrada'

/**
 * A transfer is two documents: one of the store that sends the goods, and its twin of the store that gets them. These are the
 * columns of the first; `proveedorId` is the id of the twin.
 */
export const outgoing = (id: string) => ({
  metodoPago: TransferSide.salida,
  estadoCompra: 'pendiente',
  proveedorId: deriveId(id, INCOMING),
})

/** The twin of an outgoing transfer: the document of the store that gets the goods. */
export const incoming = (salida: Movimiento): Movimiento => ({
  ...salida,
  ...storesOfTwin(salida),
  id: salida.proveedorId!,
  proveedorId: salida.id,
  metodoPago: TransferSide.entrada,
})

function storesOfTwin({ tiendaId, clienteId }: Movimiento) {
  if (!clienteId || clienteId === tiendaId) {
    throw new Problem('Una transferencia va a otra sucursal: elige un destino distinto del origen.')
  }
  return { tiendaId: clienteId, clienteId: tiendaId }
}

export const incomingLine = (line: MovimientoProducto, movimientoId: string): MovimientoProducto => ({
  ...line,
  id: deriveId(line.id, INCOMING),
  movimientoId,
  parentId: line.parentId && deriveId(line.parentId, INCOMING),
})

/** Changes the incoming document as the outgoing one was. With another destination it moves to that store. */
export async function updateIncoming(
  tx: Tx,
  salida: Movimiento,
  before: readonly MovimientoProducto[],
  after: readonly MovimientoProducto[],
) {
  const { fecha, comentarios, costoTotal, unidadesTotales } = salida
  const [entrada] = await tx
    .update(movimientos)
    .set({ fecha, comentarios, costoTotal, unidadesTotales, ...storesOfTwin(salida) })
    .where(eq(movimientos.id, salida.proveedorId ?? ''))
    .returning()
  if (!entrada) return
  const stored = await readLines(tx, entrada.id)
  const twins = pairLines(before, stored)
  const isPaired = new Set(twins.values())
  const isUnchanged = new Set(before)
  const momentBefore = new Map(before.map(({ id, movidoEn }) => [id, movidoEn]))
  await saveRows(tx, movimientoProductos, stored, [
    ...stored.filter((line) => !isPaired.has(line)),
    ...after.map((line) => {
      const twin = twins.get(line.id)
      if (!twin) return incomingLine(line, entrada.id)
      if (isUnchanged.has(line)) return twin
      const { productoId, cantidad, precioUnitario } = line
      // Goods of a removed size may have come at another moment than they went: only one of the stores was counted.
      const movidoEn = line.movidoEn === momentBefore.get(line.id) ? twin.movidoEn : line.movidoEn
      return { ...twin, productoId, cantidad, precioUnitario, movidoEn }
    }),
  ])
}

/**
 * The incoming line of each outgoing one, by the id of the latter. Ids of older versions don't follow from each other: there
 * lines of the same product belong together, in their order.
 */
function pairLines(salida: readonly MovimientoProducto[], entrada: readonly MovimientoProducto[]) {
  const left = new Map(entrada.map((line) => [line.id, line]))
  const pairs = new Map<string, MovimientoProducto>()
  const pair = (line: MovimientoProducto, twin: MovimientoProducto | undefined) => {
    if (!twin) return
    pairs.set(line.id, twin)
    left.delete(twin.id)
  }
  for (const line of salida) pair(line, left.get(deriveId(line.id, INCOMING)))
  for (const line of salida) {
    if (pairs.has(line.id)) continue
    pair(
      line,
      [...left.values()].find(({ productoId }) => productoId === line.productoId),
    )
  }
  return pairs
}
