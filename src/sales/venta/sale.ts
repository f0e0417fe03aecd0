import type { EditorKind } from '../../cart/editorKind'
import { type Cart, fingerprint } from '../../cart/saleCart'
import { cartTotals, type Draft, emptyDraft } from '../../cart/useDraft'
import {
  DocumentType,
  isPaymentPlan,
  type Movimiento,
  type PaymentInstrument,
  type PaymentKind,
  paymentInstrument,
} from '../../database/tables'
import type { Discounts } from './saleDiscounts'

export const VENTA: EditorKind = {
  one: 'venta',
  many: 'ventas',
  rights: { create: 'ventas_crear', edit: 'ventas_editar' },
  newTitle: 'Nueva Venta',
  editTitle: 'Editar Venta',
  detailsTitle: 'Cobrar',
  clearTitle: 'Limpiar Carrito',
  searchLabel: 'Buscar por nombre o código...',
  action: 'Confirmar Pago',
  failure: 'No se pudo guardar la venta',
  leave: { title: '¿Descartar cambios?', action: 'Salir' },
  takesAll: true,
  alwaysDone: true,
}

/** All that people decide about a sale at the counter. Its date is that of the stored one, if there is one. */
export interface Sale extends Draft {
  /** Without the promotions that come and go by themselves. */
  discounts: Discounts
  selectedCliente: string | null
  metodoPago: PaymentKind
  /** What is handed over: for the whole sale, or for the first instalment. */
  paymentInstrument: PaymentInstrument
}

export const emptySale: Sale = {
  ...emptyDraft,
  discounts: [],
  selectedCliente: null,
  metodoPago: 'contado',
  paymentInstrument: 'efectivo',
}

export const isPaidNow = ({ metodoPago }: Pick<Sale, 'metodoPago'>) => metodoPago === 'contado'

/** The two choices in one, as a sale stores them. */
export const storedMethod = ({ metodoPago, paymentInstrument }: Sale): string =>
  metodoPago === 'contado' ? paymentInstrument : metodoPago

export const methodOf = (venta: Movimiento): Pick<Sale, 'metodoPago' | 'paymentInstrument'> => ({
  metodoPago: isPaymentPlan(venta) ? (venta.metodoPago as PaymentKind) : 'contado',
  paymentInstrument: paymentInstrument(venta) ?? 'efectivo',
})

export const totalsOf = (cartItems: Cart, discounts: Discounts) =>
  cartTotals(DocumentType.venta, cartItems, discounts)

/**
 * Whether promotions are asked. Those of a stored sale stand in it as plain discounts: it keeps them for as long as it
 * has the same goods and the same customer.
 */
export const takesPromotions = (sale: Sale, before: Sale | undefined): boolean =>
  !before ||
  sale.selectedCliente !== before.selectedCliente ||
  fingerprint(sale.cartItems) !== fingerprint(before.cartItems)
