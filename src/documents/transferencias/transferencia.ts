import { and, eq, ne } from 'drizzle-orm'
import type { EditorKind } from '../../cart/editorKind'
import { readCartItems } from '../../cart/storedItems'
import { type Draft, emptyDraft } from '../../cart/useDraft'
import { db } from '../../database'
import { ownedBy } from '../../database/query/conditions'
import { contactSearch } from '../../database/query/textMatch'
import { DocumentType, movimientos, TransferSide, tiendas } from '../../database/tables'
import { type LoadedDocument, readDocument } from '../../ledger/documents/readDocument'

export const TRANSFERENCIA: EditorKind = {
  one: 'transferencia',
  many: 'transferencias',
  rights: { create: 'transferencias_crear', edit: 'transferencias_editar' },
  newTitle: 'Nueva Transferencia',
  editTitle: 'Editar Transferencia',
  detailsTitle: 'Detalles de Transferencia',
  clearTitle: 'Limpiar Transferencia',
  searchLabel: 'Buscar producto a transferir...',
  action: 'Confirmar Transferencia',
  savedText: 'Transferencia guardada correctamente',
}

/** All that people decide about a transfer. */
export interface Transferencia extends Draft {
  /** The store that gets the goods. */
  destinoId: string | null
}

export const emptyTransferencia: Transferencia = { ...emptyDraft, destinoId: null }

/** A transfer as its editor begins with it. */
export interface StoredTransferencia {
  loaded: LoadedDocument
  transferencia: Transferencia
}

/** What the editor of a stored transfer begins with, or `undefined` when it was deleted. */
export async function readStoredTransferencia(id: string): Promise<StoredTransferencia | undefined> {
  const loaded = await readDocument(db, id)
  if (loaded?.movimiento.tipoMovimiento !== DocumentType.transferencia) return undefined
  const { movimiento, lines } = loaded
  return {
    loaded,
    transferencia: {
      cartItems: await readCartItems(lines),
      comments: movimiento.comentarios ?? '',
      destinoId: movimiento.clienteId || null,
    },
  }
}

/** The stores to which goods of a store can go, by name; with a search only those that it finds. */
export function queryDestinos(ownerId: string, origenId: string, search = '') {
  const { where, order } = contactSearch(tiendas, search)
  return db
    .select()
    .from(tiendas)
    .where(and(ownedBy(tiendas, ownerId), ne(tiendas.id, origenId), where))
    .orderBy(...order)
}

/** Whether a document is the half of a transfer that arrived: that one is only looked at. */
export const queryIsIncoming = (id: string) =>
  db
    .select({ id: movimientos.id })
    .from(movimientos)
    .where(and(eq(movimientos.id, id), eq(movimientos.metodoPago, TransferSide.entrada)))
