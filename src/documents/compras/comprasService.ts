import { and, eq } from 'drizzle-orm'
import { toLines } from '../../cart/storedItems'
import { type Tx, write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { alive } from '../../database/query/conditions'
import { readCounted } from '../../database/stock/stock'
import { DocumentType, type Movimiento, movimientos, PurchaseState } from '../../database/tables'
import type { Edit } from '../../ledger/documents/applyEdit'
import { createDocument } from '../../ledger/documents/createDocument'
import { updateDocument } from '../../ledger/documents/updateDocument'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { differences, ifChanged } from '../../lib/differences'
import { newId } from '../../lib/ids'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../../session/business/permissions'
import { requireStore, workplaceIn } from '../../session/business/workplace'
import { arrives, isDatedAnew, requireOpenTill } from './arrival'
import type { Compra, StoredCompra } from './compra'

/** Saves a new purchase in the store where it was begun. Gives whether all its goods are in stock now. */
export async function createCompra(compra: Compra, openedInTiendaId?: string): Promise<boolean> {
  await requirePermission('compras_crear')
  const id = newId()
  const { tiendaId } = await workplaceIn(openedInTiendaId)
  const save = async (tx: Tx) => {
    const saved = await createDocument(tx, {
      id,
      tipoMovimiento: DocumentType.compra,
      tiendaId,
      proveedorId: compra.selectedProveedor,
      fecha: compra.date,
      comentarios: compra.comments.trim(),
      estadoCompra: compra.purchaseStatus,
      metodoPago: compra.metodoPago,
      lines: toLines(compra.cartItems),
    })
    if (saved.estadoCompra !== PurchaseState.completado) return false
    const ids = compra.cartItems.flatMap(({ product }) => product?.id ?? [])
    return !(await readCounted(tx, [saved.tiendaId], saved.fecha, ids)).size
  }
  // What is dated now lies in no shift that was cut.
  return compra.date === undefined
    ? write('guardarCompra', save)
    : writeMoney('guardarCompra', { movimientoId: id }, save)
}

/** What was changed in a stored purchase. */
export function compraEdit({ loaded, compra: before }: StoredCompra, compra: Compra): Edit {
  return {
    loaded,
    fecha: compra.date,
    proveedorId: ifChanged(compra.selectedProveedor, before.selectedProveedor),
    comentarios: ifChanged(compra.comments.trim(), before.comments.trim()),
    estadoCompra: ifChanged(compra.purchaseStatus, before.purchaseStatus),
    metodoPago: ifChanged(compra.metodoPago, before.metodoPago),
    lines: toLines(compra.cartItems, loaded.lines),
  }
}

/** Saves what was changed in a stored purchase. `addsNow` is what `askIfGoodsMoveNow` gave. */
export async function updateCompra(
  storedCompra: StoredCompra,
  compra: Compra,
  addsNow = false,
): Promise<Movimiento> {
  await requirePermission('compras_editar')
  const { id, tiendaId } = storedCompra.loaded.movimiento
  await requireStore(tiendaId)
  const { loaded, lines, ...changes } = compraEdit(storedCompra, compra)
  return writeMoney('guardarCompra', { movimientoId: id }, async (tx) => {
    const stored = await tx
      .select()
      .from(movimientos)
      .where(and(eq(movimientos.id, id), alive(movimientos)))
      .get()
    if (!stored) throw new Problem('Esta compra se eliminó en otro dispositivo.')
    const after = { ...stored, ...differences(stored, changes) }
    if (!compra.date && isDatedAnew(stored, after)) {
      after.fecha = changes.fecha = cloudNow()
    }
    await requireOpenTill(tx, stored, after)
    // Its money stays in the shift that paid it, but the goods come today.
    const isArriving = arrives(stored, after)
    const arrival = isArriving ? { movidoEn: changes.fecha ? null : cloudNow() } : {}
    // Goods that haven't arrived after all have no such moment.
    const isTakenBack = arrives(after, stored)
    if (isTakenBack) arrival.movidoEn = null
    return updateDocument(tx, id, { loaded, ...changes, lines, ...arrival, addsNow })
  })
}
