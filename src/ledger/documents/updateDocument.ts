import { eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import {
  type Movimiento,
  movimientoDescuentos,
  movimientoProductos,
  movimientos,
  TransferSide,
} from '../../database/tables'
import { differences } from '../../lib/differences'
import { Problem } from '../../lib/problems'
import type { AuditDetails } from '../audit/auditDetails'
import { addAuditEntry, getCurrentUserInfo } from '../audit/movementAudit'
import { applyEdit, type Edit } from './applyEdit'
import { describeEdit } from './documentAudit'
import { findLaterGoods, moveNow } from './laterGoods'
import { readStored, type StoredDocument } from './readDocument'
import { reckonAfter } from './reckonAfter'
import { requireUnreturned } from './returnedGoods'
import { isSameRows, saveRows } from './saveRows'
import { updateIncoming } from './transferTwin'

export interface DocumentEdit extends Edit {
  /** Goods that the edit adds, and that a stock check has counted since, move now, not on the document's date. */
  addsNow?: boolean
  /** As in a new document. */
  audit?: AuditDetails | null
}

/**
 * Saves what was changed in a document. It keeps its number, its store and, unless another day is given, its date: else its
 * money would move to another shift. Lines that another phone has added meanwhile stay, and count.
 */
export async function updateDocument(
  tx: Tx,
  id: string,
  { audit, addsNow, ...edit }: DocumentEdit,
): Promise<Movimiento> {
  const before = await readStored(tx, id)
  if (!before) throw new Problem('Este documento se eliminó en otro dispositivo. Ya no se puede guardar.')
  const { movimiento } = before
  if (movimiento.metodoPago === TransferSide.entrada) throw new Error('A transfer is edited where it began')
  const now = cloudNow()
  const edited = await applyEdit(tx, before, edit, now)
  const later = addsNow ? await findLaterGoods(tx, before, edited) : []
  const after = later.length ? { ...edited, lines: moveNow(before, edited, later, now) } : edited
  const changes = differences(movimiento, after.movimiento)
  if (!Object.keys(changes).length && !hasOtherRows(before, after)) return movimiento

  await requireUnreturned(tx, before.lines, after.lines)
  const usuario = await getCurrentUserInfo(tx)
  const signature = {
    editadoPorNombre: usuario.nombre,
    editadoPorId: usuario.id,
    fechaEdicion: now,
  }
  const saved = { ...after.movimiento, ...signature }
  await tx
    .update(movimientos)
    .set({ ...changes, ...signature })
    .where(eq(movimientos.id, id))
  await saveRows(tx, movimientoProductos, before.lines, after.lines)
  await saveRows(tx, movimientoDescuentos, before.discounts, after.discounts)
  if (movimiento.metodoPago === TransferSide.salida) {
    await updateIncoming(tx, saved, before.lines, after.lines)
  }
  await reckonAfter(tx, before, after)
  const detallesObj = { ...(await describeEdit(tx, before, after)), ...audit }
  if (audit !== null && detallesObj.resumen) {
    const entry = { movimiento, usuario, detallesObj, ownerUserId: movimiento.userId }
    await addAuditEntry(tx, { ...entry, tipoAccion: 'Edición' }, now)
  }
  return saved
}

const hasOtherRows = (before: StoredDocument, after: StoredDocument) =>
  !isSameRows(before.lines, after.lines) || !isSameRows(before.discounts, after.discounts)
