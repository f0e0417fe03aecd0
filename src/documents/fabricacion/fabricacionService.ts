import { toLines } from '../../cart/storedItems'
import { write } from '../../database'
import { DocumentType, type Movimiento } from '../../database/tables'
import { createDocument } from '../../ledger/documents/createDocument'
import { requirePermission } from '../../session/business/permissions'
import { workplaceIn } from '../../session/business/workplace'
import type { Fabricacion } from './fabricacion'

/** Takes what was used up out of the store, and puts in what was made of it. */
export async function createFabricacion(
  tiendaId: string,
  { insumos, cartItems, comments }: Fabricacion,
): Promise<Movimiento> {
  await requirePermission('fabricaciones_crear')
  await workplaceIn(tiendaId)
  return write('guardarFabricacion', (tx) =>
    createDocument(tx, {
      tipoMovimiento: DocumentType.fabricacion,
      tiendaId,
      comentarios: comments.trim(),
      lines: [
        ...toLines(insumos).map((line) => ({ ...line, cantidad: -line.cantidad })),
        ...toLines(cartItems),
      ],
    }),
  )
}
