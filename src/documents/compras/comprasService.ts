import { type Tx, write } from '../../database'
import { DocumentType, type Movimiento } from '../../database/tables'
import { createDocument } from '../../ledger/documents/createDocument'
import { updateDocument } from '../../ledger/documents/updateDocument'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { newId } from '../../lib/ids'
import { toLines } from '../../sales/cart/storedItems'
import { requirePermission } from '../../session/business/permissions'
import { workplace } from '../../session/business/workplace'
import type { Compra, StoredCompra } from './compra'

export async function createCompra(compra: Compra): Promise<Movimiento> {
  await requirePermission('compras_crear')
  const id = newId()
  const { tiendaId } = workplace()
  const save = (tx: Tx) =>
    createDocument(tx, {
      ...{ id, tipoMovimiento: DocumentType.compra, tiendaId },
      proveedorId: compra.selectedProveedor,
      fecha: compra.date,
      comentarios: compra.comments.trim(),
      estadoCompra: compra.purchaseStatus,
      metodoPago: compra.metodoPago,
      lines: toLines(compra.cartItems),
    })
  // What is dated now lies in no shift that was cut.
  return compra.date === undefined
    ? write('guardarCompra', save)
    : writeMoney('guardarCompra', { movimientoId: id }, save)
}

/** Saves what was changed in a stored purchase. */
export async function updateCompra(
  { loaded, compra: before }: StoredCompra,
  compra: Compra,
): Promise<Movimiento> {
  await requirePermission('compras_editar')
  const changed = <T>(value: T, earlier: T) => (value === earlier ? undefined : value)
  const { id } = loaded.movimiento
  return writeMoney('guardarCompra', { movimientoId: id }, (tx) =>
    updateDocument(tx, id, {
      loaded,
      proveedorId: changed(compra.selectedProveedor, before.selectedProveedor),
      fecha: compra.date,
      comentarios: changed(compra.comments.trim(), before.comments.trim()),
      estadoCompra: changed(compra.purchaseStatus, before.purchaseStatus),
      metodoPago: changed(compra.metodoPago, before.metodoPago),
      lines: toLines(compra.cartItems, loaded.lines),
    }),
  )
}
