import { eq, inArray } from 'drizzle-orm'
import { toLines } from '../../cart/storedItems'
import { db, type Tx, write } from '../../database'
import { DocumentType, type Movimiento, tiendas } from '../../database/tables'
import type { Edit } from '../../ledger/documents/applyEdit'
import { createDocument } from '../../ledger/documents/createDocument'
import { updateDocument } from '../../ledger/documents/updateDocument'
import { ifChanged } from '../../lib/differences'
import { plainMoney } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../../session/business/permissions'
import { requireStore, workplaceIn } from '../../session/business/workplace'
import { sendBusinessNotification } from '../../session/notifications/NotificationService'
import type { StoredTransferencia, Transferencia } from './transferencia'

/** Takes goods out of the store where it was begun, and puts them into another one. */
export async function createTransferencia(
  transferencia: Transferencia,
  openedInTiendaId?: string,
): Promise<Movimiento> {
  await requirePermission('transferencias_crear')
  const { tiendaId } = await workplaceIn(openedInTiendaId)
  const saved = await write('guardarTransferencia', async (tx) => {
    await requireOpen(tx, transferencia.destinoId)
    return createDocument(tx, {
      tipoMovimiento: DocumentType.transferencia,
      tiendaId,
      clienteId: transferencia.destinoId,
      fecha: transferencia.date,
      comentarios: transferencia.comments.trim(),
      lines: toLines(transferencia.cartItems),
    })
  })
  void tell(saved, 'creada')
  return saved
}

/** Refuses a destination that was closed since it was chosen: nobody would find the goods there. */
async function requireOpen(tx: Tx, destinoId: string | null | undefined) {
  const destino = await tx
    .select()
    .from(tiendas)
    .where(eq(tiendas.id, destinoId ?? ''))
    .get()
  if (destino?.isDeleted) {
    throw new Problem(`No se guardó: ${destino.nombre} se cerró mientras tanto. Elige otro destino.`)
  }
}

/** What was changed in a stored transfer. */
export function transferenciaEdit(
  { loaded, transferencia: before }: StoredTransferencia,
  transferencia: Transferencia,
): Edit {
  return {
    loaded,
    clienteId: ifChanged(transferencia.destinoId, before.destinoId),
    fecha: transferencia.date,
    comentarios: ifChanged(transferencia.comments.trim(), before.comments.trim()),
    lines: toLines(transferencia.cartItems, loaded.lines),
  }
}

/** Saves what was changed, in both stores. `addsNow` is what `askIfGoodsMoveNow` gave. */
export async function updateTransferencia(
  stored: StoredTransferencia,
  transferencia: Transferencia,
  addsNow = false,
): Promise<Movimiento> {
  await requirePermission('transferencias_editar')
  await requireStore(stored.loaded.movimiento.tiendaId)
  const edit = transferenciaEdit(stored, transferencia)
  const saved = await write('guardarTransferencia', async (tx) => {
    await requireOpen(tx, edit.clienteId)
    return updateDocument(tx, stored.loaded.movimiento.id, { ...edit, addsNow })
  })
  void tell(saved, 'actualizada')
  return saved
}

async function tell({ tiendaId, clienteId, userId, unidadesTotales, costoTotal }: Movimiento, deed: string) {
  try {
    const stores = await db
      .select()
      .from(tiendas)
      .where(inArray(tiendas.id, [tiendaId, clienteId ?? '']))
    const nameOf = (id: string | null) => stores.find((store) => store.id === id)?.nombre
    await sendBusinessNotification(userId, {
      titulo: `🚚 Transferencia ${deed}`,
      mensaje: `De "${nameOf(tiendaId) ?? 'Tienda origen'}" a "${nameOf(clienteId) ?? 'Tienda destino'}" — ${unidadesTotales} artículo(s) por ${plainMoney(costoTotal)}`,
      tipo: 'info',
      alertSwitch: 'transferenciasAlertEnabled',
    })
  } catch (error) {
    console.error('[transferencias] notice:', error)
  }
}
