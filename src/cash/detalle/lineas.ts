import { DocumentType, isPlanMethod, isTallerMovement, type Movimiento } from '../../database/tables'
import { documentKinds, type Kind, kindOf, nameOfType } from '../../ledger/documents/documentKinds'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import type { LineaRow } from './detalleQueries'

/** A row of "Movimientos": a line of a document, or a whole document that has no lines. */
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

/**
 * The rows of "Movimientos". Repairs are left out, their instalments are listed; older ones without any get one row.
 */
export const toLineas = (rows: LineaRow[]): Linea[] => {
  const repairs = new Set<string>()
  return rows.flatMap(({ movimiento, linea, nombre: persona, countsByAbonos }): Linea[] => {
    if (isTallerMovement(movimiento)) {
      if (countsByAbonos || isPlanMethod(movimiento.metodoPago.toLowerCase()) || repairs.has(movimiento.id))
        return []
      repairs.add(movimiento.id)
    } else if (linea) {
      const { id, cantidad, precioUnitario } = linea
      const nombre = linea.nombre ?? 'Producto sin nombre'
      return [
        { id, movimiento, persona, nombre, cantidad, precioUnitario, subtotal: cantidad * precioUnitario },
      ]
    }
    return [{ ...documentAsLinea(movimiento), movimiento, persona }]
  })
}

const documentAsLinea = (movimiento: Movimiento) => ({
  id: `mov_${movimiento.id}`,
  nombre: movimiento.comentarios || nameOf(movimiento),
  cantidad: (!isTallerMovement(movimiento) && movimiento.unidadesTotales) || 1,
  precioUnitario: movimiento.costoTotal,
  subtotal: movimiento.costoTotal,
})

function nameOf(movimiento: Movimiento) {
  if (isTallerMovement(movimiento)) return 'Servicio de Taller'
  const { tipoMovimiento, numeroDocumento } = movimiento
  const name = nameOfType(tipoMovimiento)
  return numeroDocumento ? `${name} #${numeroDocumento}` : name
}

export interface LineaSection {
  key: Kind
  lineas: Linea[]
  totalUnidades: number
  /**
   * The sum of the documents' totals. The lines would add up to more: discounts on a whole sale are in none of them.
   */
  totalImporte: number
}

const SECTIONS: Kind[] = ['venta', 'compra', 'devolucion', 'otro']

/** The rows grouped by kind of document, without empty groups. */
export const toSections = (all: readonly Linea[]): LineaSection[] =>
  SECTIONS.flatMap((key) => {
    const { section } = documentKinds[key]
    const lineas = all.filter(({ movimiento }) => documentKinds[kindOf(movimiento)].section === section)
    if (!lineas.length) return []
    const totals = new Map(lineas.map(({ movimiento: { id, costoTotal } }) => [id, costoTotal]))
    return {
      key,
      lineas,
      totalUnidades: sumQuantities(lineas.map(({ cantidad }) => cantidad)),
      totalImporte: sumMoney(totals.values()),
    }
  })

/** The total of sales on credit and layaway. */
export function sumCredito(lineas: Linea[]): number {
  const plans = new Map(
    lineas
      .filter(({ movimiento }) => movimiento.tipoMovimiento === DocumentType.venta)
      .filter(({ movimiento }) => isPlanMethod(movimiento.metodoPago.toLowerCase()))
      .map(({ movimiento }) => [movimiento.id, movimiento.costoTotal]),
  )
  return sumMoney(plans.values())
}
