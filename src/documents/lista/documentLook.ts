import {
  DocumentType,
  isPlanMethod,
  isTallerMovement,
  type Movimiento,
  PurchaseState,
  TransferSide,
  WorkshopSaleState,
} from '../../database/tables'
import { balanceOf, type PlanRecords } from '../../ledger/plans/paymentPlan'
import { formatMoney } from '../../lib/money'
import type { ColorName, IconName } from '../../ui'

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
  > {
  records: PlanRecords
}

type Kind =
  'taller' | 'venta' | 'compra' | 'comprobacion' | 'transferencia' | 'devolucion' | 'fabricacion' | 'otro'

const KINDS: Partial<Record<string, Kind>> = {
  venta: 'venta',
  compra: 'compra',
  [DocumentType.comprobacion.toLowerCase()]: 'comprobacion',
  transferencia: 'transferencia',
  devolución: 'devolucion',
  devolucion: 'devolucion',
  fabricación: 'fabricacion',
}

/** Older versions wrote some types in lower case. */
export const kindOf = (
  documento: Pick<Movimiento, 'tipoMovimiento' | 'ordenServicioId' | 'comentarios'>,
): Kind => {
  const kind = KINDS[documento.tipoMovimiento.toLowerCase()] ?? 'otro'
  return (kind === 'venta' || kind === 'otro') && isTallerMovement(documento) ? 'taller' : kind
}

/** Whose money shows only to those who may know what the shop pays. */
export const COSTS: readonly Kind[] = ['compra', 'comprobacion', 'transferencia', 'fabricacion']

interface KindLook {
  /** Short, for the list; the detail has room for more. */
  title: string
  detailTitle?: string
  icon: IconName
  color: ColorName
  /** Who is there when nobody is named. */
  nobody?: string
}

const LOOKS: Record<Kind, KindLook> = {
  taller: { title: 'Recibo de Taller', icon: 'tools', color: 'primary', nobody: 'Cliente de Taller' },
  venta: { title: 'Venta', icon: 'cash-register', color: 'success', nobody: 'Cliente General' },
  compra: { title: 'Compra', icon: 'cart-arrow-down', color: 'blueVibrant', nobody: 'Proveedor Desconocido' },
  comprobacion: {
    title: 'Comprobación',
    detailTitle: 'Comprobación de Stock',
    icon: 'clipboard-check-outline',
    color: 'purpleVibrant',
  },
  transferencia: {
    title: 'Transferencia',
    icon: 'swap-horizontal',
    color: 'purpleVibrant',
    nobody: 'Tienda',
  },
  devolucion: {
    title: 'Devolución',
    detailTitle: 'Devolución / Cambio',
    icon: 'backup-restore',
    color: 'danger',
    nobody: 'Cliente General',
  },
  fabricacion: { title: 'Fabricación', icon: 'hammer-wrench', color: 'blueVibrant' },
  otro: { title: 'Movimiento', icon: 'file-document-outline', color: 'blueVibrant' },
}

const isIncoming = ({ metodoPago }: Pick<Movimiento, 'metodoPago'>) => metodoPago === TransferSide.entrada

export function lookOf(
  documento: Pick<Movimiento, 'tipoMovimiento' | 'ordenServicioId' | 'comentarios' | 'metodoPago'>,
) {
  const kind = kindOf(documento)
  const look = LOOKS[kind]
  if (kind !== 'transferencia') return { kind, ...look }
  const [title, detailTitle] = isIncoming(documento)
    ? ['Transf. Entrante', 'Transferencia Entrante']
    : ['Transf. Saliente', 'Transferencia Saliente']
  return { kind, ...look, title, detailTitle }
}

/** How much came in or went out. A stock check is neither: it tells by how much the shelf was wrong. */
export function unitsOf(documento: ListedDocument): string {
  const kind = kindOf(documento)
  if (kind === 'taller') return '1 servicio'
  const units = documento.unidadesTotales
  const isOut = kind === 'venta' || (kind === 'transferencia' && !isIncoming(documento))
  const sign = kind === 'comprobacion' || kind === 'devolucion' ? (units > 0 ? '+' : '') : isOut ? '-' : '+'
  return `${sign}${units.toLocaleString('es-MX')} uds.`
}

interface Band {
  color: ColorName
  label: string
  note?: string
}

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

const PURCHASE_COLORS: Record<string, ColorName> = {
  [PurchaseState.completado]: 'blueVibrant',
  [PurchaseState.pendiente]: 'orangeWarning',
}

/** How it was paid, or where it stands. */
export function bandOf(documento: ListedDocument): Band | undefined {
  const { metodoPago, estadoCompra, records } = documento
  const kind = kindOf(documento)
  if (kind === 'compra') {
    return { label: estadoCompra || 'Sin estado', color: PURCHASE_COLORS[estadoCompra] ?? 'textSecondary' }
  }
  if (kind !== 'venta' && kind !== 'taller') return undefined
  const { owed, isOpen } = balanceOf(records)
  const isPlan = isPlanMethod(metodoPago)
  const rest = isOpen ? `Saldo Pendiente: ${formatMoney(owed)}` : 'Liquidado 100%'
  if (kind === 'taller') {
    if (records.isCancelled || estadoCompra === WorkshopSaleState.cancelada) {
      return { label: 'Taller (Cancelado) ❌', color: 'danger' }
    }
    const label = isOpen ? 'Taller (En Proceso)' : 'Taller (Entregado) ✅'
    return { label, color: 'primary', note: isPlan ? rest : 'Pagado (Contado)' }
  }
  if (records.isCancelled) return { label: 'Cancelado', color: 'danger' }
  return {
    label: capital(metodoPago) || 'Contado',
    color: isOpen ? 'orangeWarning' : 'success',
    note: isPlan ? rest : undefined,
  }
}
