import type { EditorWords } from '../../cart/editorKind'
import type { Cart, SaleCartItem } from '../../cart/saleCart'
import { type Draft, emptyDraft } from '../../cart/useDraft'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'

export const FABRICACION: EditorWords = {
  one: 'fabricación',
  newTitle: 'Fabricar Producto',
  nextLabel: 'Nueva Fabricación',
  detailsTitle: 'Confirmar Fabricación',
  clearTitle: 'Limpiar',
  clearQuestion: '¿Deseas vaciar las listas de fabricación?',
  searchLabel: 'Buscar producto fabricado...',
  action: 'Registrar Fabricación',
}

/** Something that is used up. */
export interface Insumo extends SaleCartItem {
  /** What the store had when it was added. */
  stock: number
}

/** A batch: its lines are what comes out of it. */
export interface Fabricacion extends Draft {
  insumos: readonly Insumo[]
}

export const emptyFabricacion: Fabricacion = { ...emptyDraft, insumos: [] }

export const isShort = ({ stock, quantity }: Insumo) => stock < quantity

/** What a batch uses up. */
export const sumInsumos = (insumos: Cart) => ({
  units: sumQuantities(insumos.map(({ quantity }) => quantity)),
  value: sumMoney(insumos.map(({ quantity, price }) => quantity * price)),
})
