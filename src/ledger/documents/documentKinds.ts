import { isTallerMovement, type Movimiento } from '../../database/tables'
import type { Permissions, ProfilePermission } from '../../session/business/permissions'
import type { ColorName, IconName } from '../../ui'

interface Look {
  /** Where it is missing the type itself is the title. */
  title?: string
  icon: IconName
  color?: ColorName
}

interface DocumentKind {
  /** Only who has all of these rights sees one, wherever it is listed. */
  seenWith: readonly ProfilePermission[]
  /**
   * A part of `tipoMovimiento`, which older versions and other apps have spelt in many ways: all of them hold this word, in
   * small or capital letters. Only the spellings of `DocumentType` move stock and money.
   */
  word: string
  /**
   * Which way its money goes. `total`: out where its total is below 0, else in. `none`: the total only tells what the goods
   * are worth.
   */
  money?: 'in' | 'out' | 'total' | 'none'
  /**
   * In the list of documents, and on the page of one. `longTitle` is for that page, where it has room; `nobody` stands for the
   * customer or supplier where none is named.
   */
  document: Required<Look> & { longTitle?: string; nobody?: string }
  /** On the home page. */
  recent: Look
  /** In the activity of two days. */
  history: Look
  /** Among what happened to one product. */
  product: Omit<Required<Look>, 'title'>
  /** The part of a cash cut that lists it. */
  section: Required<Look>
}

const other = {
  seenWith: ['productos_ver'],
  word: '',
  money: 'none',
  document: { title: 'Movimiento', icon: 'file-document-outline', color: 'blueVibrant' },
  recent: { icon: 'package-up' },
  history: { icon: 'clipboard-list-outline' },
  product: { icon: 'format-list-bulleted', color: 'primary' },
  section: { title: 'Otras Operaciones', icon: 'swap-horizontal', color: 'primary' },
} satisfies DocumentKind

const ventas = { title: 'Ventas', icon: 'cart-arrow-down', color: 'success' } as const

/** All kinds of document. The first whose word a type holds is its kind. */
const kinds = {
  venta: {
    seenWith: ['ventas_ver'],
    word: 'venta',
    money: 'in',
    document: { title: 'Venta', icon: 'cash-register', color: 'success', nobody: 'Cliente General' },
    recent: { title: 'Venta registrada', icon: 'cart-outline' },
    history: { title: 'Venta Realizada', icon: 'cart-outline' },
    product: { icon: 'cart-arrow-up', color: 'success' },
    section: ventas,
  },
  /** The sale of a repair. It has no `money` of its own: each payment of the repair is listed by itself. */
  taller: {
    seenWith: ['ventas_ver'],
    word: 'taller',
    document: { title: 'Recibo de Taller', icon: 'tools', color: 'primary', nobody: 'Cliente de Taller' },
    recent: { title: 'Recibo de Taller', icon: 'tools' },
    history: { title: 'Recibo de Taller', icon: 'tools' },
    product: { icon: 'wrench', color: 'orangeWarning' },
    section: ventas,
  },
  compra: {
    seenWith: ['compras_ver'],
    word: 'compra',
    money: 'out',
    document: {
      title: 'Compra',
      icon: 'cart-arrow-down',
      color: 'blueVibrant',
      nobody: 'Proveedor Desconocido',
    },
    recent: { title: 'Compra de productos', icon: 'cart-arrow-down' },
    history: { title: 'Compra de Mercancía', icon: 'truck-delivery-outline' },
    product: { icon: 'cart-arrow-down', color: 'blueVibrant' },
    section: { title: 'Compras', icon: 'cart-arrow-up', color: 'danger' },
  },
  devolucion: {
    seenWith: ['ventas_ver', 'devoluciones_ver'],
    word: 'devoluci',
    money: 'total',
    document: {
      title: 'Devolución',
      icon: 'backup-restore',
      color: 'danger',
      longTitle: 'Devolución / Cambio',
      nobody: 'Cliente General',
    },
    recent: { title: 'Devolución registrada', icon: 'backup-restore' },
    history: { title: 'Devolución de Producto', icon: 'backup-restore' },
    product: { icon: 'keyboard-return', color: 'orangeWarning' },
    section: { title: 'Devoluciones / Reembolsos', icon: 'undo-variant', color: 'orangeWarning' },
  },
  transferencia: {
    ...other,
    seenWith: ['transferencias_ver'],
    word: 'transferencia',
    document: { title: 'Transferencia', icon: 'swap-horizontal', color: 'purpleVibrant', nobody: 'Tienda' },
    recent: { title: 'Transferencia entre tiendas', icon: 'swap-horizontal' },
    history: { title: 'Transferencia entre Tiendas', icon: 'swap-horizontal' },
    product: { icon: 'swap-horizontal', color: 'purpleVibrant' },
  },
  comprobacion: {
    ...other,
    seenWith: ['comprobaciones_ver'],
    word: 'comprobaci',
    document: {
      title: 'Comprobación',
      icon: 'clipboard-check-outline',
      color: 'purpleVibrant',
      longTitle: 'Comprobación de Stock',
    },
    recent: { title: 'Comprobación de stock', icon: 'clipboard-check-outline' },
    history: { title: 'Comprobación de Stock', icon: 'clipboard-check-outline' },
    product: { icon: 'clipboard-check-outline', color: 'secondary' },
  },
  fabricacion: {
    ...other,
    seenWith: ['fabricaciones_ver'],
    word: 'fabricaci',
    document: { title: 'Fabricación', icon: 'hammer-wrench', color: 'blueVibrant' },
    history: { title: 'Fabricación de Producto', icon: 'factory' },
  },
  ajuste: { ...other, word: 'ajuste', product: { icon: 'clipboard-check-outline', color: 'secondary' } },
  entrada: {
    ...other,
    word: 'entrada',
    recent: { icon: 'package-down' },
    history: { title: 'Entrada de Stock', icon: 'package-down' },
  },
  salida: { ...other, word: 'salida', history: { title: 'Salida de Stock', icon: 'package-up' } },
  sinTipo: {
    ...other,
    recent: { title: 'Movimiento de Stock', icon: 'package-up' },
    history: { title: 'Ajuste de Inventario', icon: 'clipboard-list-outline' },
  },
  otro: other,
} satisfies Record<string, DocumentKind>

export type Kind = keyof typeof kinds
export const documentKinds: Record<Kind, DocumentKind> = kinds

export function kindOfType(type: string): Kind {
  if (!type) return 'sinTipo'
  const spelling = type.toLowerCase()
  const found = Object.entries(documentKinds).find(([, { word }]) => word && spelling.includes(word))
  return (found?.[0] ?? 'otro') as Kind
}

/** Its name for people: "Comprobación" for "Comprobacion de stock". A kind without one goes by its type. */
export function nameOfType(type: string): string {
  const { title } = documentKinds[kindOfType(type)].document
  return title === other.document.title ? type || title : title
}

export const kindOf = (
  documento: Pick<Movimiento, 'tipoMovimiento' | 'ordenServicioId' | 'comentarios'>,
): Kind => {
  const kind = kindOfType(documento.tipoMovimiento)
  return kind === 'venta' && isTallerMovement(documento) ? 'taller' : kind
}

export const maySee = (permissions: Permissions, kind: Kind) =>
  documentKinds[kind].seenWith.every((right) => permissions[right])

/** Whether the amounts of this kind tell what the shop pays for its goods, which not everybody may see. */
export const showsCosts = (kind: Kind) => !['venta', 'taller', 'devolucion'].includes(kind)
