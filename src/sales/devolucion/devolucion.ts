import type { SaleCartItem } from '../../cart/saleCart'
import {
  isPaymentPlan,
  type PaymentInstrument,
  type Producto,
  ReturnLineKind,
  type Servicio,
} from '../../database/tables'
import type { DocumentLine } from '../../ledger/documents/documentLines'
import { balanceOf, type PlanRecords } from '../../ledger/plans/paymentPlan'
import type { ReturnableLine } from '../../ledger/returns/returnableLines'
import { returnedValues, type SoldGoods } from '../../ledger/returns/returnedValue'
import { groupBy } from '../../lib/groupBy'
import { roundMoney, sumMoney } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { roundQuantity, sumQuantities } from '../../lib/quantities'

/** The sale that goods come back from, as its return needs it. */
export interface ReturnedSale extends PlanRecords {
  id: string
  goods: SoldGoods
}

/** What comes back of one line of a sale. */
export interface ReturnCartItem {
  product: Producto | Servicio
  line: ReturnableLine
  sale: ReturnedSale
  quantity: number
  /** Back on the shelf, not lost or broken. */
  isSellable: boolean
}

export interface Devolucion {
  cartItems: readonly ReturnCartItem[]
  /** What the customer takes instead. */
  exchangeItems: readonly SaleCartItem[]
  /** Typed, and lower than what he is due; NaN while it is no number. */
  typedRefund: number | undefined
  /** The money comes out of the till, or goes into it. */
  descontarCaja: boolean
  metodoPago: PaymentInstrument
  comentarios: string
}

export const newDevolucion: Devolucion = {
  cartItems: [],
  exchangeItems: [],
  typedRefund: undefined,
  descontarCaja: true,
  metodoPago: 'efectivo',
  comentarios: '',
}

export const availableOf = ({ cantidadOriginal, cantidadDevuelta }: ReturnableLine) =>
  roundQuantity(cantidadOriginal - cantidadDevuelta)

/** One more entry, or more of what is there. What a plan's goods leave in the customer's favour pays that plan alone. */
export function addReturnItem(cart: readonly ReturnCartItem[], added: ReturnCartItem): ReturnCartItem[] {
  const isOfOtherSale = cart.some(({ sale }) => sale.id !== added.sale.id)
  if (isOfOtherSale && [...cart, added].some(({ sale }) => isPaymentPlan(sale))) {
    throw new Problem('Lo vendido a crédito o apartado se devuelve por separado, una venta a la vez.')
  }
  const same = cart.find(({ line }) => line.id === added.line.id)
  const quantity = Math.min(availableOf(added.line), (same?.quantity ?? 0) + added.quantity)
  return same
    ? cart.map((item) => (item === same ? { ...item, line: added.line, quantity } : item))
    : [...cart, { ...added, quantity }]
}

export interface ReturnTotals {
  /** By the id of the sale line. */
  values: ReadonlyMap<string, number>
  returnedTotal: number
  exchangeTotal: number
  /** Below 0 the customer is due money, above 0 he pays. */
  netDifference: number
  /** What he still owed for these goods comes off first. */
  owed: number
  /** The most that he can be given. */
  refundable: number
  refundAmount: number
}

export function returnTotals({ cartItems, exchangeItems, typedRefund }: Devolucion): ReturnTotals {
  const values = new Map<string, number>()
  for (const items of groupBy(cartItems, ({ sale }) => sale.id).values()) {
    const quantities = new Map(items.map(({ line, quantity }) => [line.id, quantity]))
    for (const [id, value] of returnedValues(items[0]!.sale.goods, quantities)) values.set(id, value)
  }
  const returnedTotal = sumMoney(values.values())
  const exchangeTotal = sumMoney(exchangeItems.map(({ price, quantity }) => price * quantity))
  const netDifference = roundMoney(exchangeTotal - returnedTotal)
  const [first] = cartItems
  const owed = first ? Math.max(0, balanceOf(first.sale).owed) : 0
  const refundable = Math.max(0, roundMoney(-netDifference - owed))
  const refundAmount = typedRefund === undefined ? refundable : Math.min(typedRefund, refundable)
  return { values, returnedTotal, exchangeTotal, netDifference, owed, refundable, refundAmount }
}

/** Only cash that is handed back can come from elsewhere than the till. */
export const asksForTill = ({ metodoPago }: Devolucion, { refundable }: ReturnTotals) =>
  refundable > 0 && metodoPago === 'efectivo'

/** The lines of its document: what comes back, then what is handed out. */
export const toLines = (
  { cartItems, exchangeItems }: Devolucion,
  values: ReturnTotals['values'],
): DocumentLine[] => [
  ...cartItems.map(({ product, line, quantity, isSellable }) => ({
    productoId: product.id,
    cantidad: quantity,
    precioUnitario: (values.get(line.id) ?? 0) / quantity,
    parentId: line.id,
    nombreManual: isSellable ? ReturnLineKind.vendible : ReturnLineKind.defectuoso,
  })),
  ...exchangeItems.map(({ product, quantity, price, selectedVariants }) => ({
    productoId: product?.id,
    cantidad: quantity,
    precioUnitario: price,
    nombreManual: ReturnLineKind.cambio,
    selectedVariants,
  })),
]

export const countUnits = (items: readonly { quantity: number }[]) =>
  sumQuantities(items.map(({ quantity }) => quantity))
