import {
  type Abono,
  DocumentType,
  type Gasto,
  isTallerMovement,
  type Movimiento,
} from '../../database/tables'
import type { IconName } from '../../ui'
import { FEED_LENGTH } from './dashboardQueries'

/** The feed looks back two days, counted from now. */
export const RECENT = 2 * 24 * 60 * 60 * 1000

export interface ActivityItem {
  id: string
  title: string
  time: number
  icon: IconName
  /** Above 0 money that came in, below 0 money that went out. Workshop documents show none. */
  amount?: number
  /** The amount is what counted goods are worth: no money came or went. */
  isValue?: boolean
  /** The amount tells what the shop pays for its goods. */
  isCost?: boolean
}

interface Look {
  title: string
  icon: IconName
  /** Which way the money goes; `total`: the total itself says it. */
  money: 'in' | 'out' | 'total' | 'none'
  isCost?: boolean
}

const devolucion: Look = { title: 'Devolución registrada', icon: 'backup-restore', money: 'total' }

const looks: Record<string, Look> = {
  [DocumentType.venta]: { title: 'Venta registrada', icon: 'cart-outline', money: 'in' },
  [DocumentType.compra]: {
    title: 'Compra de productos',
    icon: 'cart-arrow-down',
    money: 'out',
    isCost: true,
  },
  [DocumentType.transferencia]: {
    title: 'Transferencia entre tiendas',
    icon: 'swap-horizontal',
    money: 'out',
    isCost: true,
  },
  [DocumentType.comprobacion]: {
    title: 'Comprobación de stock',
    icon: 'clipboard-check-outline',
    money: 'none',
    isCost: true,
  },
  [DocumentType.devolucion]: devolucion,
  // Older versions wrote these.
  devolucion,
  'Entrada de stock': { title: 'Movimiento: Entrada de stock', icon: 'package-down', money: 'in' },
}

const otherLook = (type: string): Look => ({
  title: type ? `Movimiento: ${type}` : 'Movimiento de Stock',
  icon: 'package-up',
  money: 'out',
})

type RecentDocument = Pick<
  Movimiento,
  'id' | 'fecha' | 'tipoMovimiento' | 'costoTotal' | 'comentarios' | 'ordenServicioId'
>

function documentItem(documento: RecentDocument): ActivityItem {
  const { id, fecha: time, tipoMovimiento, costoTotal } = documento
  if (isTallerMovement(documento)) return { id, time, title: 'Recibo de Taller', icon: 'tools' }
  const { title, icon, money, isCost } = looks[tipoMovimiento] ?? otherLook(tipoMovimiento)
  const amounts = {
    in: Math.abs(costoTotal),
    out: -Math.abs(costoTotal),
    total: costoTotal,
    none: costoTotal,
  }
  return { id, time, title, icon, amount: amounts[money], isValue: money === 'none', isCost }
}

export interface Recent {
  documents: RecentDocument[]
  gastos: Pick<Gasto, 'id' | 'fecha' | 'nombre' | 'importe'>[]
  abonos: Pick<Abono, 'id' | 'fecha' | 'monto'>[]
}

/** The newest things that happened in the store. */
export const recentActivity = ({ documents, gastos, abonos }: Recent, now: number): ActivityItem[] =>
  [
    ...documents.map(documentItem),
    ...gastos.map(
      ({ id, fecha, nombre, importe }): ActivityItem => ({
        id,
        time: fecha,
        title: `Gasto: ${nombre || 'General'}`,
        icon: 'cash-minus',
        amount: -importe,
      }),
    ),
    ...abonos.map(
      ({ id, fecha, monto }): ActivityItem => ({
        id,
        time: fecha,
        title: 'Abono Recibido',
        icon: 'cash-plus',
        amount: monto,
      }),
    ),
  ]
    .filter(({ time }) => time >= now - RECENT)
    .sort((a, b) => b.time - a.time)
    .slice(0, FEED_LENGTH)
