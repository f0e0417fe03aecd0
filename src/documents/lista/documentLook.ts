import {
  isPlanMethod,
  type Movimiento,
  PurchaseState,
  TransferSide,
  WorkshopSaleState,
} from '../../database/tables'
import { documentKinds, kindOf } from '../../ledger/documents/documentKinds'
import { methodName } from '../../ledger/documents/methodName'
import { balanceOf, type PlanRecords } from '../../ledger/plans/paymentPlan'
import { lookUp } from '../../lib/lookUp'
import { formatMoney } from '../../lib/money'
import { formatUnits } from '../../lib/quantities'
import type { ColorName } from '../../ui'

/** A document with its account, as the list and the detail read it. */
export interface ListedDocument
  extends Pick<
      Movimiento,
      | 'id'
      | 'tipoMovimiento'
      | 'metodoPago'
      | 'estadoCompra'
      | 'costoTotal'
      | 'unidadesTotales'
      | 'ordenServicioId'
      | 'comentarios'
    >,
    Pick<PlanRecords, 'paid' | 'returned' | 'deducted'> {
  /** Of a repair; nothing where its order is gone. */
  estadoOrden: string | null
}

const isIncoming = ({ metodoPago }: Pick<Movimiento, 'metodoPago'>) => metodoPago === TransferSide.entrada

export function lookOf(
  documento: Pick<Movimiento, 'tipoMovimiento' | 'ordenServicioId' | 'comentarios' | 'metodoPago'>,
) {
  const kind = kindOf(documento)
  const look = documentKinds[kind].document
  if (kind !== 'transferencia') return { kind, ...look }
  const [title, longTitle] = isIncoming(documento)
    ? ['Transf. Entrante', 'Transferencia Entrante']
    : ['Transf. Saliente', 'Transferencia Saliente']
  return { kind, ...look, title, longTitle }
}

/** How many units came in or went out; of a stock check by how many units the stock was wrong. */
export function unitsOf(documento: ListedDocument): string {
  const kind = kindOf(documento)
  if (kind === 'taller') return '1 servicio'
  const units = documento.unidadesTotales
  const isOut = kind === 'venta' || (kind === 'transferencia' && !isIncoming(documento))
  const sign = kind === 'comprobacion' || kind === 'devolucion' ? (units > 0 ? '+' : '') : isOut ? '-' : '+'
  return `${sign}${formatUnits(units)}.`
}

interface Band {
  color: ColorName
  label: string
  note?: string
}

const PURCHASE_COLORS: Record<string, ColorName> = {
  [PurchaseState.completado]: 'blueVibrant',
  [PurchaseState.pendiente]: 'orangeWarning',
}

/** The coloured band of a document's card: how it was paid, what is owed, or the state of its repair or purchase. */
export function bandOf(documento: ListedDocument): Band | undefined {
  const { metodoPago, estadoCompra, estadoOrden, costoTotal: total } = documento
  const kind = kindOf(documento)
  if (kind === 'compra') {
    return {
      label: estadoCompra || 'Sin estado',
      color: lookUp(PURCHASE_COLORS, estadoCompra) ?? 'textSecondary',
    }
  }
  if (kind !== 'venta' && kind !== 'taller') return undefined
  const isCancelled = estadoCompra === WorkshopSaleState.cancelada || estadoOrden === 'cancelado'
  const { owed, isOpen } = balanceOf({ ...documento, total, isCancelled })
  const isPlan = isPlanMethod(metodoPago)
  const rest = isOpen ? `Saldo Pendiente: ${formatMoney(owed)}` : 'Liquidado 100%'
  if (kind === 'taller') {
    if (isCancelled) return { label: 'Taller (Cancelado) ❌', color: 'danger' }
    // Without its order all that is known is whether it was paid.
    const isDelivered = estadoOrden ? estadoOrden === 'entregado' : !isOpen
    const label = isDelivered ? 'Taller (Entregado) ✅' : 'Taller (En Proceso)'
    // Without a price there is nothing to pay yet.
    const note = total > 0 ? (isPlan ? rest : 'Pagado (Contado)') : undefined
    return { label, color: 'primary', note }
  }
  if (isCancelled) return { label: 'Cancelado', color: 'danger' }
  return {
    label: methodName(metodoPago) || 'Contado',
    color: isOpen ? 'orangeWarning' : 'success',
    note: isPlan ? rest : undefined,
  }
}
