import type { EditorKind } from '../../cart/editorKind'
import { readCartItems } from '../../cart/storedItems'
import { type Draft, emptyDraft } from '../../cart/useDraft'
import { db } from '../../database'
import {
  DocumentType,
  isPaidFromCaja,
  type Producto,
  type PurchasePayment,
  PurchaseState,
  type Servicio,
} from '../../database/tables'
import { type LoadedDocument, readDocument } from '../../ledger/documents/readDocument'
import { roundMoney } from '../../lib/money'

export const COMPRA: EditorKind = {
  one: 'compra',
  many: 'compras',
  rights: { create: 'compras_crear', edit: 'compras_editar' },
  newTitle: 'Nueva Compra',
  editTitle: 'Editar Compra',
  detailsTitle: 'Detalles de Compra',
  clearTitle: 'Limpiar Compra',
  searchLabel: 'Buscar por nombre o código...',
  action: 'Registrar Compra',
  failure: 'Hubo un problema al guardar la compra. Intenta de nuevo.',
  leave: { title: 'Cambios sin guardar', action: 'Salir sin guardar' },
  expectsNew: true,
}

/** All that people decide about a purchase. */
export interface Compra extends Draft {
  selectedProveedor: string | null
  purchaseStatus: PurchaseState
  metodoPago: PurchasePayment
}

export const emptyCompra: Compra = {
  ...emptyDraft,
  selectedProveedor: null,
  purchaseStatus: PurchaseState.completado,
  metodoPago: 'externo',
}

/** A purchase as its editor begins with it. */
export interface StoredCompra {
  loaded: LoadedDocument
  compra: Compra
}

/** What the editor of a stored purchase begins with, or `undefined` when it was deleted. */
export async function readStoredCompra(id: string): Promise<StoredCompra | undefined> {
  const loaded = await readDocument(db, id)
  if (loaded?.movimiento.tipoMovimiento !== DocumentType.compra) return undefined
  const { movimiento, lines } = loaded
  return {
    loaded,
    compra: {
      cartItems: await readCartItems(lines),
      comments: movimiento.comentarios ?? '',
      selectedProveedor: movimiento.proveedorId || null,
      purchaseStatus: movimiento.estadoCompra as PurchaseState,
      metodoPago: isPaidFromCaja(movimiento) ? 'caja' : 'externo',
    },
  }
}

/** What a product is taken to cost until somebody types what it cost this time. */
export const expectedCost = ({ precioCompraPromedio, precioPublico }: Producto | Servicio) =>
  roundMoney(precioCompraPromedio || precioPublico)
