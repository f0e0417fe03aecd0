import type { ActivityLook } from './activity'

/** By what the type of a document contains: older versions and other apps wrote many. The first one counts. */
const LOOKS: [part: string, look: ActivityLook][] = [
  ['venta', { title: 'Venta Realizada', icon: 'cart-outline', money: 'in' }],
  ['compra', { title: 'Compra de Mercancía', icon: 'truck-delivery-outline', money: 'out', isCost: true }],
  ['devoluc', { title: 'Devolución de Producto', icon: 'backup-restore', money: 'total' }],
  ['transfer', { title: 'Transferencia entre Tiendas', icon: 'swap-horizontal', money: 'out', isCost: true }],
  [
    'comprobac',
    { title: 'Comprobación de Stock', icon: 'clipboard-check-outline', money: 'none', isCost: true },
  ],
  ['entrada', { title: 'Entrada de Stock', icon: 'package-down', money: 'in' }],
  ['salida', { title: 'Salida de Stock', icon: 'package-up', money: 'out' }],
  ['fabric', { title: 'Fabricación de Producto', icon: 'factory', money: 'in' }],
]

/** How the history shows a type of document. */
export const historyLook = (type: string): ActivityLook =>
  LOOKS.find(([part]) => type.toLowerCase().includes(part))?.[1] ?? {
    title: type ? `Movimiento: ${type}` : 'Ajuste de Inventario',
    icon: 'clipboard-list-outline',
    money: 'out',
  }
