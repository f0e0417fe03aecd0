import { cloudNow } from '../../../database/cloud/cloudTime'
import type { Movimiento } from '../../../database/tables'
import { queryNamedLines } from '../../../ledger/documents/namedLines'
import { inFavourOn } from '../../../ledger/plans/payBack'
import { balanceOf } from '../../../ledger/plans/paymentPlan'
import { queryPlan } from '../../../ledger/plans/planQueries'
import { formatMoney, sumMoney } from '../../../lib/money'
import { isPaidNow, type Sale, type totalsOf } from '../sale'
import { type Checkout, isCash } from './payment'

interface Ticket {
  venta: Movimiento
  sale: Sale & ReturnType<typeof totalsOf>
  /** What the customer had to pay for it now: less than its total where it was paid before, and edited. */
  due: number
  checkout: Checkout
  /** Heads the ticket. */
  tienda: string | null | undefined
  cliente: string | undefined
}

const LINE = '⎯'.repeat(14)

/** "5/3/25" */
const shortDate = (moment: number) => {
  const date = new Date(moment)
  return `${date.getDate()}/${date.getMonth() + 1}/${String(date.getFullYear()).slice(-2)}`
}

/** The ticket of a sale, as a message to the customer. */
export async function buildTicketMessage(ticket: Ticket): Promise<string> {
  const { venta, sale, tienda, cliente } = ticket
  const nota = sale.comments.trim()
  const lines = await queryNamedLines(venta.id)
  return [
    `*${tienda || 'Tienda'} te envió el detalle de tu compra.*`,
    '',
    LINE,
    '*Vista Rápida de tu Compra*',
    LINE,
    '📦 *Compra*',
    '',
    `*Ticket:* #${venta.numeroDocumento}`,
    `*Cliente:* ${cliente ?? 'Público General'}`,
    `*Fecha:* ${shortDate(sale.date ?? venta.fecha ?? cloudNow())}`,
    LINE,
    '🛒 *Productos*',
    '',
    ...lines.map(({ nombre, componentes, cantidad, precioUnitario }) => {
      const name = componentes ? `${nombre} (${componentes})` : nombre
      return `${cantidad}  x  ${name ?? 'Artículo'}  *${formatMoney(precioUnitario)}*`
    }),
    ...(nota ? ['', `Nota: ${nota}`] : []),
    LINE,
    `Subtotal: ${formatMoney(sale.subtotal)}`,
    `Descuentos: -${formatMoney(sumMoney([sale.subtotal, -sale.total]))}`,
    `*Total a pagar: ${formatMoney(sale.total)}*`,
    LINE,
    '💰 *Pago*',
    '',
    ...(await describePayment(ticket)),
    LINE,
  ].join('\n')
}

async function describePayment({ venta, sale, due, checkout }: Ticket): Promise<string[]> {
  const { total } = sale
  if (!isPaidNow(sale)) {
    // A sale that was edited may have older instalments, and returns.
    const [plan] = await queryPlan(venta.id)
    const { owed, returned } = plan ? balanceOf(plan) : { owed: total, returned: 0 }
    const inFavour = plan ? inFavourOn(plan) : 0
    const kind = sale.metodoPago === 'credito' ? 'Crédito' : 'Apartado'
    return [
      `${kind}: ${formatMoney(total)}`,
      ...(returned > 0 ? [`Devoluciones: -${formatMoney(returned)}`] : []),
      `Abono: ${formatMoney(plan?.paid ?? 0)}`,
      inFavour > 0
        ? `A favor del cliente: ${formatMoney(inFavour)}`
        : `Saldo restante: ${formatMoney(Math.max(0, owed))}`,
    ]
  }
  if (!isCash(sale))
    return [`${sale.paymentInstrument === 'tarjeta' ? 'Tarjeta' : 'Transferencia'}: ${formatMoney(total)}`]
  const received = sumMoney([total, -due, checkout.cashReceived || Math.max(0, due)])
  return [
    `Efectivo: ${formatMoney(received)}`,
    `Cambio: ${formatMoney(Math.max(0, sumMoney([received, -total])))}`,
  ]
}
