import { DocumentType } from '../../database/tables'
import { DAY } from '../../lib/dates'
import {
  type ActivityItem,
  type ActivityLook,
  type ActivityRecords,
  toActivity,
} from '../../reports/actividad/activity'
import { FEED_LENGTH } from './dashboardQueries'

/** The feed looks back two days, counted from now. */
export const RECENT = 2 * DAY

const devolucion: ActivityLook = { title: 'Devolución registrada', icon: 'backup-restore', money: 'total' }

const looks: Record<string, ActivityLook> = {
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

const otherLook = (type: string): ActivityLook => ({
  title: type ? `Movimiento: ${type}` : 'Movimiento de Stock',
  icon: 'package-up',
  money: 'out',
})

/** The newest things that happened in the store. */
export const recentActivity = (recent: ActivityRecords, now: number): ActivityItem[] =>
  toActivity(recent, (type) => looks[type] ?? otherLook(type))
    .filter(({ time }) => time >= now - RECENT)
    .slice(0, FEED_LENGTH)
