import { methodName } from '../../ledger/documents/methodName'
import { formatDate } from '../../lib/dates'
import { formatMoney, sumMoney } from '../../lib/money'
import { formatUnits, sumQuantities } from '../../lib/quantities'
import type { ColorName } from '../../ui'
import type { DetallesMeta, RegistroMeta } from './fetchDetallesMeta'

/** A record as the sheet lists it: as a row, or in wide windows as one of a table. */
export interface DetalleRow {
  id: string
  title: string
  subtitle?: string
  /** The cells of its table row but for the last one, which shows `value`. */
  cells: string[]
  value: string
  color?: ColorName
}

export interface DetalleSection {
  title: string
  /** The columns of the table, each with its share of the width. */
  columns: Record<string, number>
  items: DetalleRow[]
}

const sumOf = (rows: RegistroMeta[]) => formatMoney(Math.abs(sumMoney(rows.map(({ monto }) => monto))))

const folio = ({ numeroDocumento, creadoPorNombre }: RegistroMeta, none: string) =>
  [numeroDocumento ? `#${numeroDocumento}` : none, creadoPorNombre].filter(Boolean).join(' · ')

const folioCells = ({ numeroDocumento, creadoPorNombre, fecha }: RegistroMeta) => [
  numeroDocumento ? `#${numeroDocumento}` : '—',
  creadoPorNombre || '—',
  formatDate(fecha),
]
const RETURN_COLUMNS = { Folio: 2, Vendedor: 5, Fecha: 3, Monto: 4 }

/** All that a goal counts, below headings with their sums. Kinds of which there are none have no heading. */
export function detalleSections({ ventas, abonos, devoluciones, unidadesDetalle }: DetallesMeta) {
  const refunds = devoluciones.filter(({ monto }) => monto <= 0)
  const exchanges = devoluciones.filter(({ monto }) => monto > 0)
  const returned = (rows: RegistroMeta[], sign: string, color: ColorName) =>
    rows.map((row) => ({
      id: row.id,
      title: folio(row, 'Devolución'),
      subtitle: formatDate(row.fecha),
      cells: folioCells(row),
      // A return that only lowers a debt brings no money back.
      value: `${row.monto ? sign : ''}${formatMoney(Math.abs(row.monto))}`,
      color,
    }))
  const sections: DetalleSection[] = [
    {
      title: `Ventas participantes (${ventas.length})`,
      columns: { Folio: 2, Vendedor: 5, Fecha: 3, Pago: 3, Total: 4 },
      items: ventas.map((venta) => ({
        id: venta.id,
        title: folio(venta, 'Sin folio'),
        subtitle: [
          !venta.clienteId && 'Cliente público',
          formatDate(venta.fecha),
          methodName(venta.metodoPago),
        ]
          .filter(Boolean)
          .join(' · '),
        cells: [...folioCells(venta), methodName(venta.metodoPago)],
        value: formatMoney(venta.monto),
        color: 'success',
      })),
    },
    {
      title: `Abonos a créditos (${abonos.length}) · Total: ${sumOf(abonos)}`,
      columns: { Método: 7, Fecha: 3, Monto: 4 },
      items: abonos.map(({ id, metodoPago, fecha, monto }) => ({
        id,
        title: methodName(metodoPago),
        subtitle: formatDate(fecha),
        cells: [methodName(metodoPago), formatDate(fecha)],
        value: `+${formatMoney(monto)}`,
        color: 'blueVibrant',
      })),
    },
    {
      title: `Cambios con diferencia (${exchanges.length}) · Total: ${sumOf(exchanges)}`,
      columns: RETURN_COLUMNS,
      items: returned(exchanges, '+', 'success'),
    },
    {
      title: `Devoluciones (${refunds.length}) · Descuento: ${sumOf(refunds)}`,
      columns: RETURN_COLUMNS,
      items: returned(refunds, '-', 'danger'),
    },
    {
      title: `Líneas de productos (filtradas) · ${formatUnits(sumQuantities(unidadesDetalle.map(({ cantidad }) => cantidad)))}`,
      columns: { Producto: 3, Cantidad: 1 },
      items: unidadesDetalle.map(({ id, nombre, cantidad }) => ({
        id,
        title: nombre,
        cells: [nombre],
        value: formatUnits(cantidad),
      })),
    },
  ]
  return sections
}
