import { DocumentType, isPlanMethod, isTallerMovement, type Movimiento } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import type { ColorName, IconName } from '../../ui'
import type { LineaRow } from './detalleQueries'

/** What a document of a shift moved: one of its lines, or the document itself where it names no goods. */
export interface Linea {
  id: string
  movimiento: Movimiento
  nombre: string
  cantidad: number
  precioUnitario: number
  subtotal: number
  /** The customer or the supplier. */
  persona: string | null
}

/** The money of a repair that is paid in instalments arrives as those. */
const isTallerLayawayMov = (movimiento: Movimiento) =>
  isTallerMovement(movimiento) && isPlanMethod(movimiento.metodoPago.toLowerCase())

export const toLineas = (rows: LineaRow[]): Linea[] =>
  rows
    .filter(({ movimiento }) => !isTallerLayawayMov(movimiento))
    .map(({ movimiento, linea, nombre: persona }) => {
      if (linea === null) return { ...documentAsLinea(movimiento), movimiento, persona }
      const { id, cantidad, precioUnitario } = linea
      return {
        ...{ id, movimiento, persona, cantidad, precioUnitario },
        nombre: linea.nombre ?? 'Producto sin nombre',
        subtotal: cantidad * precioUnitario,
      }
    })

const documentAsLinea = (movimiento: Movimiento) => ({
  id: `mov_${movimiento.id}`,
  nombre: movimiento.comentarios || nameOf(movimiento),
  cantidad: movimiento.unidadesTotales || 1,
  precioUnitario: movimiento.costoTotal,
  subtotal: movimiento.costoTotal,
})

function nameOf(movimiento: Movimiento) {
  if (isTallerMovement(movimiento)) return 'Servicio de Taller'
  const { tipoMovimiento, numeroDocumento } = movimiento
  return numeroDocumento ? `${tipoMovimiento} #${numeroDocumento}` : tipoMovimiento
}

interface SectionKind {
  titulo: string
  icono: IconName
  color: ColorName
  /** Its prices are what the shop pays. */
  isCost?: boolean
}

const sections = {
  ventas: { titulo: 'Ventas', icono: 'cart-arrow-down', color: 'success' },
  compras: { titulo: 'Compras', icono: 'cart-arrow-up', color: 'danger', isCost: true },
  devoluciones: { titulo: 'Devoluciones / Reembolsos', icono: 'undo-variant', color: 'orangeWarning' },
  otros: { titulo: 'Otras Operaciones', icono: 'swap-horizontal', color: 'primary', isCost: true },
} satisfies Record<string, SectionKind>

const { venta, compra, devolucion } = DocumentType

function sectionOf({ tipoMovimiento }: Movimiento): keyof typeof sections {
  // Old repairs have a type of their own.
  if (/^(venta|taller)$/i.test(tipoMovimiento)) return 'ventas'
  if (tipoMovimiento === compra) return 'compras'
  return tipoMovimiento === devolucion ? 'devoluciones' : 'otros'
}

export interface LineaSection extends SectionKind {
  key: string
  lineas: Linea[]
  totalUnidades: number
  totalImporte: number
}

/** By the kind of document; kinds without any are left out. */
export const toSections = (all: Linea[]): LineaSection[] =>
  Object.entries(sections).flatMap(([key, kind]) => {
    const lineas = all.filter(({ movimiento }) => sectionOf(movimiento) === key)
    if (!lineas.length) return []
    return {
      ...kind,
      key,
      lineas,
      totalUnidades: sumQuantities(lineas.map(({ cantidad }) => cantidad)),
      totalImporte: sumMoney(lineas.map(({ subtotal }) => subtotal)),
    }
  })

/** What customers still owed at the counter: sales on credit and layaway. */
export function sumCredito(lineas: Linea[]): number {
  const plans = new Map(
    lineas
      .filter(({ movimiento }) => movimiento.tipoMovimiento === venta)
      .filter(({ movimiento }) => isPlanMethod(movimiento.metodoPago.toLowerCase()))
      .map(({ movimiento }) => [movimiento.id, movimiento.costoTotal]),
  )
  return sumMoney(plans.values())
}
