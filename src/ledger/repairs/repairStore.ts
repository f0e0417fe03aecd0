import { and, desc, eq, inArray } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import { DocumentType, type OrdenServicio, tiendas } from '../../database/tables'
import { deriveId, newId } from '../../lib/ids'
import { useActiveStore } from '../../session/business/useActiveStore'
import { createDocument } from '../documents/createDocument'
import type { Repair } from './repairSale'

/**
 * The store where a repair is now: the store of its order while that is open, else the one where the user works. The sale
 * of the repair stays with the order's store also when that was closed.
 */
export function queryStoreOfRepair(reader: Reader, { tiendaId }: Pick<OrdenServicio, 'tiendaId'>) {
  const here = useActiveStore.getState().activeStoreId ?? ''
  return reader
    .select()
    .from(tiendas)
    .where(inArray(tiendas.id, [tiendaId, here]))
    .orderBy(desc(and(eq(tiendas.id, tiendaId), alive(tiendas))!), desc(eq(tiendas.id, here)))
    .limit(1)
}

/** The id of `queryStoreOfRepair`. */
export async function storeOfRepair(reader: Reader, orden: Pick<OrdenServicio, 'tiendaId'>): Promise<string> {
  const [tienda] = await queryStoreOfRepair(reader, orden)
  return tienda?.id ?? orden.tiendaId
}

/**
 * Moves pieces of a part to the closed store of a repair, whose sale has taken them there, off the shelf on which they
 * really lie; below 0 back to that shelf. Nothing moves while the repair's own store is open. `isLast` tells that the
 * repair has no more of the part.
 */
export async function bringPart(
  tx: Tx,
  { orden, venta }: Repair,
  part: { productoId: string; precioUnitario: number; cantidad: number },
  isLast: boolean,
): Promise<void> {
  const here = await storeOfRepair(tx, orden)
  if (here === venta.tiendaId || !part.cantidad) return
  const [from, to] = part.cantidad > 0 ? [here, venta.tiendaId] : [venta.tiendaId, here]
  // Two phones that both cancel the repair put the same pieces back. A cancelled repair gets no new ones.
  const isShared = isLast && orden.estado === 'cancelado'
  const id = isShared ? deriveId(orden.userId, 'sinUsar', venta.id, part.productoId) : newId()
  await createDocument(tx, {
    id,
    isShared,
    tipoMovimiento: DocumentType.transferencia,
    tiendaId: from,
    clienteId: to,
    comentarios: `Refacción de Taller #${orden.numeroOrden}`,
    lines: [{ ...part, id: deriveId(id, part.productoId), cantidad: Math.abs(part.cantidad) }],
  })
}
